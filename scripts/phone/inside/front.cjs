/** Whether the app is in front. The native side reacts to a change before the script is told. */

const { emit, rest } = require('./engine');

let isInFront = true;
exports.isInFront = () => isInFront;

/** The running background tasks. Until the last one is done, the script's timers run. */
const tasks = new Set();
const restIfIdle = () => rest(!isInFront && tasks.size === 0);
exports.begin = (eventId) => {
  tasks.add(eventId);
  restIfIdle();
};
exports.finish = (eventId) => {
  tasks.delete(eventId);
  restIfIdle();
};

/** Moves the app to the background, behind another app or one of the system's screens. */
exports.leave = () => {
  isInFront = false;
  emit('appStateDidChange', { app_state: 'background' });
  restIfIdle();
};
exports.comeBack = () => {
  isInFront = true;
  restIfIdle();
  emit('appStateDidChange', { app_state: 'active' });
};
