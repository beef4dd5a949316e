/** Whether the app is in front. The native side reacts to a change before the script is told. */

const { emit } = require('./engine');

let isInFront = true;
exports.isInFront = () => isInFront;

/** Moves the app to the background, behind another app or one of the system's screens. */
exports.leave = () => {
  isInFront = false;
  emit('appStateDidChange', { app_state: 'background' });
};
exports.comeBack = () => {
  isInFront = true;
  emit('appStateDidChange', { app_state: 'active' });
};
