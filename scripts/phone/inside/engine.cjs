/** What the engine and React Native's runtime give a script before it starts. */

const { natives, diary, later, cancel, now } = outer;

// Node.js adds these to an engine, but the phone's has none of them.
for (const name of ['console', 'WebAssembly', 'SharedArrayBuffer', 'Atomics']) delete global[name];

const fixed = (name, value) => Object.defineProperty(global, name, { value, enumerable: true });

global.HermesInternal = {
  hasPromise: () => true,
  getRuntimeProperties: () => ({}),
  concat: String.prototype.concat,
};
const EngineDate = Date;
global.Date = class Date extends EngineDate {
  constructor(...inputs) {
    super(...(inputs.length > 0 ? inputs : [outer.dateNow()]));
  }
  static now = () => outer.dateNow();
};
global.TextEncoder = class TextEncoder {
  encode(text = '') {
    const bytes = unescape(encodeURIComponent(text));
    return Uint8Array.from(bytes, (byte) => byte.charCodeAt(0));
  }
};
global.nativePerformanceNow = now;
global.nativeLoggingHook = (text, level) => diary.logs.push({ text, level });

fixed('RN$Bridgeless', true);
fixed('RN$useAlwaysAvailableJSErrorHandling', false);
fixed('RN$isRuntimeReady', () => true);
fixed('RN$hasHandledFatalException', () => false);
fixed('RN$notifyOfFatalException', () => undefined);
fixed('RN$inExceptionHandler', () => false);
fixed('RN$handleException', () => false);
fixed('RN$registerExceptionListener', () => undefined);

const callable = new Map();
fixed('RN$registerCallableModule', (name, module) => callable.set(name, module));

/** The timers that were due while the app was in the background. Android runs none there. */
const overdue = new Map();
let isResting = false;
exports.rest = (rests) => {
  isResting = rests;
  if (rests) return;
  // One of them may still stop another.
  for (const [id, work] of overdue) later(() => overdue.delete(id) && work());
};
function timer(work, ms, repeats) {
  const id = later(() => (isResting ? overdue.set(id, work) : work()), ms, repeats);
  return id;
}
global.setTimeout = (work, ms, ...inputs) =>
  typeof work === 'function' ? timer(() => work(...inputs), ms) : 0;
global.setInterval = (work, ms, ...inputs) => timer(() => work(...inputs), ms, true);
global.requestAnimationFrame = (work) => timer(() => work(global.performance.now()), 0);
const stop = (id) => {
  overdue.delete(id);
  cancel(id);
};
global.clearTimeout = global.clearInterval = global.cancelAnimationFrame = stop;

const PRIORITIES = { Immediate: 1, UserBlocking: 2, Normal: 3, Low: 4, Idle: 5 };
const scheduler = {
  unstable_scheduleCallback(_priority, work) {
    const task = { work };
    const step = () => {
      const rest = task.work?.(false);
      if (typeof rest !== 'function') return;
      task.work = rest;
      later(step);
    };
    later(step);
    return task;
  },
  unstable_cancelCallback: (task) => void (task.work = null),
  unstable_shouldYield: () => false,
  unstable_requestPaint: () => undefined,
  unstable_now: now,
  unstable_getCurrentPriorityLevel: () => PRIORITIES.Normal,
};
for (const [name, value] of Object.entries(PRIORITIES))
  scheduler[`unstable_${name}Priority`] = value;
global.nativeRuntimeScheduler = scheduler;

/** Calls a function of the script, as the native side does. */
exports.callScript = (module, method, ...inputs) =>
  outer.run(() => {
    const target = callable.get(module)();
    target[method](...inputs);
  });

/** Tells the script that something has happened on the phone. */
exports.emit = (event, body) => exports.callScript('RCTDeviceEventEmitter', 'emit', event, body);

// Newer native modules have a function for each of their events.
const listeners = new Map();
exports.listen = (event, listener) => {
  const known = listeners.get(event) ?? new Set();
  listeners.set(event, known.add(listener));
  return { remove: () => known.delete(listener) };
};
exports.tell = (event, body) =>
  outer.run(() => {
    for (const listener of listeners.get(event) ?? []) listener(body);
  });

/** Logs an error of the native side that would have ended the app on a phone. */
exports.crash = (text) => {
  if (!diary.crashes.some(({ message }) => message === text)) diary.crashes.push(new Error(text));
};

/** Logs a call that the real native side would have refused. */
exports.complain = (text) => {
  if (!diary.complaints.includes(text)) diary.complaints.push(text);
};

/** Checks a picture or font without a scheme, which must be among the package's own files. */
exports.needResource = (name) => {
  if (name && !name.includes(':') && !natives.resources.has(name))
    exports.complain(`The package has no file "${name}"`);
};
