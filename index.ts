// Bundlers want the router first: it brings React Native's own start along.
import 'expo-router/entry';
// The system may start the app without a window, only to hand it a position. Then no screen and no
// layout loads: the tasks must exist as soon as the script has run.
import '@/start/backgroundTasks';
// Before the first screen reads the address.
import '@/start/outerAddress';
