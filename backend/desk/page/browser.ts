/**
 * Runs on the page of the browser build before the app does, and only on this machine. The app
 * itself runs as it ships. These files provide what a browser on a desk lacks: a position that
 * moves and has a speed, pushes that need no relay, and a connection that can be cut.
 */
import './browserConnection';
import './browserPosition';
import './browserPush';
