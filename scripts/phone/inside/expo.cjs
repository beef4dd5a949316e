/** Expo's native modules. Every function of their definitions answers, and a few do real work. */

const { callScript, complain } = require('./engine');
const { answers, fix, watches } = require('./expoAnswers');
const { begin, isInFront } = require('./front');
const { natives, diary, later, memory } = outer;

class EventEmitter {
  #listeners = new Map();
  addListener(event, listener) {
    const known = this.#listeners.get(event) ?? [];
    this.#listeners.set(event, [...known, listener]);
    if (known.length === 0) this.startObserving?.(event);
    return { remove: () => this.removeListener(event, listener) };
  }
  removeListener(event, listener) {
    const known = this.#listeners.get(event) ?? [];
    this.#listeners.set(
      event,
      known.filter((each) => each !== listener),
    );
    if (known.length > 0 && this.listenerCount(event) === 0) this.stopObserving?.(event);
  }
  removeAllListeners(event) {
    this.#listeners.delete(event);
  }
  emit(event, ...inputs) {
    for (const listener of this.#listeners.get(event) ?? []) listener.apply(this, inputs);
  }
  listenerCount(event) {
    return this.#listeners.get(event)?.length ?? 0;
  }
}
class SharedObject extends EventEmitter {
  release() {}
}
class SharedRef extends SharedObject {}
class NativeModule extends EventEmitter {}

const modules = {};
for (const [name, definition] of natives.expo) {
  let made;
  const get = () => (made ??= create(name, definition));
  Object.defineProperty(modules, name, { get, enumerable: true });
}

function create(name, { functions, constants, classes }) {
  const own = (answers[name] ??= {});
  const module = new NativeModule();
  module.__expo_module_name__ = name;
  module.ViewPrototypes = {};
  for (const constant of constants) module[constant] = null;
  Object.assign(module, own);
  addFunctions(module, name, functions, own);
  for (const [title, { functions: methods }] of classes) {
    if (own[title]) continue;
    module[title] = class extends SharedObject {};
    addFunctions(module[title].prototype, `${name}.${title}`, methods, {});
  }
  return module;
}

function addFunctions(target, title, functions, own) {
  for (const [method, { isAsync, inputs: types }] of functions) {
    target[method] = (...inputs) => {
      diary.calls.push({ module: title, method, inputs });
      if (types) check(`${title}.${method}`, inputs, types);
      if (own[method]) return own[method](...inputs);
      return isAsync ? Promise.resolve(null) : null;
    };
  }
}

const PRIMITIVES = {
  String: 'string',
  Int: 'number',
  Long: 'number',
  Double: 'number',
  Float: 'number',
  Boolean: 'boolean',
};

/** Checks the arguments, since the native side rejects one of another type. */
function check(title, inputs, types) {
  const needed = types.findLastIndex((type) => !type.endsWith('?')) + 1;
  if (inputs.length < needed || inputs.length > types.length) {
    complain(`${title} takes ${needed} to ${types.length} arguments and got ${inputs.length}`);
  }
  types.forEach((type, index) => {
    const value = inputs[index] ?? null;
    const wanted = PRIMITIVES[type.replace('?', '')];
    const fits = value === null ? type.endsWith('?') : !wanted || typeof value === wanted;
    if (!fits) complain(`${title}: argument ${index + 1} must be ${type} and is ${value}`);
  });
}

global.expo = {
  EventEmitter,
  SharedObject,
  SharedRef,
  NativeModule,
  modules,
  uuidv4: outer.uuid,
  uuidv5: outer.uuid,
  cacheDir: 'file:///cache/',
  documentsDir: 'file:///documents/',
  getViewConfig(module, view) {
    const found = natives.expo.get(module)?.views;
    const config = found?.get(view ?? '') ?? (found?.size === 1 ? [...found.values()][0] : null);
    if (!config) return null;
    return {
      validAttributes: Object.fromEntries(config.props.map((name) => [name, true])),
      directEventTypes: Object.fromEntries(
        config.events.map((name) => [name.replace(/^on/, 'top'), { registrationName: name }]),
      ),
    };
  },
};

// Tasks that woke the app wait until the script listens for them.
const waiting = [];
const taskManager = modules.ExpoTaskManager;
taskManager.startObserving = () => later(handOver);
function handOver() {
  if (taskManager.listenerCount(taskManager.EVENT_NAME) === 0) return;
  for (const body of waiting.splice(0)) taskManager.emit(taskManager.EVENT_NAME, body);
}

/** Runs one of the app's background tasks, as the system does. */
exports.runTask = (taskName, data) => {
  const eventId = outer.uuid();
  waiting.push({ data, error: null, executionInfo: { taskName, eventId } });
  begin(eventId);
  later(() => callScript('AppRegistry', 'startHeadlessTask', 1, 'expo-task-manager', {}));
  later(handOver);
};
/** Sends an event of the module to the script. */
exports.emit = (module, event, body) => outer.run(() => modules[module].emit(event, body));

exports.moveTo = (place) => {
  Object.assign(memory.place, place);
  for (const watchId of isInFront() ? watches : []) {
    exports.emit('ExpoLocation', 'Expo.locationChanged', { watchId, location: fix() });
  }
  // Expo hands each position to only one task. Which one is a matter of luck.
  const [name] = [...memory.tasks.keys()].slice(-1);
  if (name) exports.runTask(name, { locations: [fix()] });
};
/** Hands the position of a phone that stands still to the tasks that want it all the same. */
exports.stay = () => {
  for (const [name, { distanceInterval }] of memory.tasks)
    if (!distanceInterval) exports.runTask(name, { locations: [fix()] });
};

/** The answers by module. Change them to simulate another phone. */
exports.answers = answers;
