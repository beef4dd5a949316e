/** React Native's native modules. Every specified method answers, and a few do real work. */

const { complain, emit, listen } = require('./engine');
const { answers, alert, answerAlert } = require('./reactNativeAnswers');
const { leave, comeBack } = require('./front');
const { natives, diary } = outer;

// Optional parts of React Native that the script can do without.
const ABSENT = new Set(['NativePerformanceCxx']);

const modules = new Map();
const proxy = new Proxy(
  {},
  {
    get(_target, name) {
      if (typeof name === 'symbol') return null;
      if (!modules.has(name)) modules.set(name, create(name));
      return modules.get(name);
    },
  },
);
Object.defineProperty(global, 'nativeModuleProxy', { value: proxy, enumerable: true });

function create(name) {
  const spec = natives.reactNative(name);
  if (!spec || ABSENT.has(name)) return null;
  const own = (answers[name] ??= {});
  const methods = {};
  for (const { name: method, typeAnnotation } of spec.methods) {
    if (method in own && own[method] === undefined) continue;
    const { params, returnTypeAnnotation: answer } = unwrap(typeAnnotation);
    methods[method] = (...inputs) => {
      diary.calls.push({ module: name, method, inputs });
      check(`${name}.${method}`, inputs, params, spec);
      if (own[method]) return own[method](...inputs);
      const made = make(answer, spec);
      return method === 'getConstants' ? Object.assign(made, constants(own)) : made;
    };
  }
  for (const { name: event } of spec.events) {
    methods[event] = (listener) => listen(`${name}.${event}`, listener);
  }
  return Object.create(methods);
}

const constants = (own) =>
  Object.fromEntries(Object.entries(own).filter(([, value]) => typeof value !== 'function'));
const unwrap = (type) => (type.type === 'NullableTypeAnnotation' ? type.typeAnnotation : type);

const PRIMITIVES = {
  BooleanTypeAnnotation: 'boolean',
  StringTypeAnnotation: 'string',
  NumberTypeAnnotation: 'number',
  DoubleTypeAnnotation: 'number',
  FloatTypeAnnotation: 'number',
  Int32TypeAnnotation: 'number',
  FunctionTypeAnnotation: 'function',
};

/** Checks the arguments, since the native side throws for one of another type. */
function check(title, inputs, params, spec) {
  if (inputs.length !== params.length) {
    complain(`${title} takes ${params.length} arguments and got ${inputs.length}`);
  }
  params.forEach(({ name, optional, typeAnnotation }, index) => {
    const wanted = PRIMITIVES[resolve(typeAnnotation, spec).type];
    const value = inputs[index] ?? null;
    const mayBeNull = optional || typeAnnotation.type === 'NullableTypeAnnotation';
    const fits = value === null ? mayBeNull : !wanted || typeof value === wanted;
    if (!fits) complain(`${title}: "${name}" must be a ${wanted ?? 'value'} and is ${value}`);
  });
}

function resolve(type, spec) {
  const known = unwrap(type);
  return known.type === 'TypeAliasTypeAnnotation' ? (spec.aliases[known.name] ?? known) : known;
}

/** The simplest value of a type. */
function make(type, spec) {
  if (!type || type.type === 'NullableTypeAnnotation') return null;
  const known = resolve(type, spec);
  switch (known.type) {
    case 'PromiseTypeAnnotation':
      return Promise.resolve(known.elementType && make(known.elementType, spec));
    case 'ObjectTypeAnnotation': {
      const needed = (known.properties ?? []).filter(({ optional }) => !optional);
      return Object.fromEntries(needed.map((each) => [each.name, make(each.typeAnnotation, spec)]));
    }
    case 'GenericObjectTypeAnnotation':
      return {};
    case 'ArrayTypeAnnotation':
      return [];
    case 'VoidTypeAnnotation':
      return undefined;
    default:
      return { boolean: false, string: '', number: 0 }[PRIMITIVES[known.type]] ?? null;
  }
}

// The old way to get a view's description. Some libraries use it to see whether the view exists.
global.RN$LegacyInterop_UIManager_getConstants = () => ({});
global.RN$LegacyInterop_UIManager_getConstantsForViewManager = (view) =>
  natives.views.includes(view) ? {} : null;
global.RN$LegacyInterop_UIManager_getDefaultEventTypes = () => [];

exports.pressBack = () => emit('hardwareBackPress');
exports.alert = alert;
exports.leave = leave;
exports.comeBack = comeBack;
exports.answerAlert = answerAlert;
/** The answers by module and method. */
exports.answers = answers;
