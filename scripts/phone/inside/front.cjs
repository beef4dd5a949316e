/** Whether the app is in front. The script hears of a change after the native side has acted on it. */

const { emit } = require('./engine');

let isInFront = true;
exports.isInFront = () => isInFront;

/** To another app, or behind a screen of the system's own. */
exports.leave = () => {
  isInFront = false;
  emit('appStateDidChange', { app_state: 'background' });
};
exports.comeBack = () => {
  isInFront = true;
  emit('appStateDidChange', { app_state: 'active' });
};
