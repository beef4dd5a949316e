/**
 * Comes with the page of the browser build, before the app, and only on this machine: the app itself runs
 * as it ships. What a browser on a desk lacks is put in its place: a position that has a speed and moves,
 * pushes that need no relay, and a line that can be cut.
 */
import './browserConnection';
import './browserPosition';
import './browserPush';
