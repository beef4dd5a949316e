/** The native side of the renderer: keeps the tree of views on the screen, and sends touches. */

const { complain, crash, emit, needResource } = require('./engine');
const expo = require('./expoAnswers');
const { FRAME } = require('./reactNativeAnswers');
const { natives, diary, later } = outer;

const surfaces = new Map();
const laidOut = new Map();
/** The time from the creation of a map's view until its map is ready. */
const MAP_MS = 300;
const madeMaps = new Set();
const paddings = new Map();
let handler;
let priority = 0;
const KEYBOARD_HEIGHT = 300;
/** The text field that has the focus. The keyboard is open as long as there is one. */
let focused = null;

const node = (from, changes) => ({ ...from, children: [...from.children], ...changes });

const merged = (props, changes) => {
  const all = { ...props, ...changes };
  for (const [name, value] of Object.entries(all)) if (value === null) delete all[name];
  return all;
};

const fabric = {
  createNode(tag, view, surface, props, handle) {
    if (
      !/^(RCT|Android|ViewManagerAdapter_|ActivityIndicator)/.test(view) &&
      !natives.views.includes(view)
    ) {
      complain(`The app has no native view "${view}"`);
    }
    return { tag, view, surface, handle, props: merged({}, props), children: [] };
  },
  cloneNode: (old) => node(old),
  cloneNodeWithNewChildren: (old, children = []) => node(old, { children: [...children] }),
  cloneNodeWithNewProps: (old, props) => node(old, { props: merged(old.props, props) }),
  cloneNodeWithNewChildrenAndProps: (old, ...rest) =>
    node(old, {
      children: rest.length > 1 ? [...rest[0]] : [],
      props: merged(old.props, rest.at(-1)),
    }),
  createChildSet: () => [],
  appendChild: (parent, child) => void parent.children.push(child),
  appendChildToSet: (set, child) => void set.push(child),
  completeRoot(surface, children) {
    surfaces.set(surface, children);
    for (const each of all()) layOut(each);
    checkMaps(children);
  },
  registerEventHandler: (found) => void (handler = found),
  dispatchCommand(target, command, inputs) {
    diary.calls.push({ module: target.view, method: command, inputs });
    if (target.view !== 'AndroidTextInput') return;
    if (command === 'focus') later(() => focus(target));
    if (command === 'blur') later(() => blur(target));
  },
  setNativeProps: (target, props) => Object.assign(target.props, props),
  measure: (_node, tell) => later(() => tell(0, 0, FRAME.width, FRAME.height, 0, 0)),
  measureInWindow: (_node, tell) => later(() => tell(0, 0, FRAME.width, FRAME.height)),
  measureLayout: (_node, _other, _fail, tell) => later(() => tell(0, 0, FRAME.width, FRAME.height)),
  getBoundingClientRect: () => [0, 0, FRAME.width, FRAME.height],
  measureInstance: () => FRAME,
  compareDocumentPosition: () => 0,
  findNodeAtPoint: (_node, _x, _y, tell) => tell(null),
  findShadowNodeByTag_DEPRECATED: (tag) => all().find((each) => each.tag === tag) ?? null,
  setIsJSResponder: () => undefined,
  sendAccessibilityEvent: () => undefined,
  configureNextLayoutAnimation: () => undefined,
  unstable_getCurrentEventPriority: () => priority,
  unstable_DefaultEventPriority: 0,
  unstable_DiscreteEventPriority: 1,
  unstable_ContinuousEventPriority: 2,
  unstable_IdleEventPriority: 3,
};
global.nativeFabricUIManager = fabric;
global.__nativeComponentRegistry__hasComponent = (name) => natives.views.includes(name);

function send(target, type, payload, weight = 0) {
  outer.run(() => {
    priority = weight;
    handler(target.handle, type, { ...payload, target: target.tag, timeStamp: outer.now() });
    priority = 0;
  });
}

function focus(target) {
  if (focused?.tag === target.tag) return;
  const former = focused;
  focused = target;
  if (former) send(former, 'topBlur', {}, 1);
  send(target, 'topFocus', {}, 1);
  if (!former) tellKeyboard('keyboardDidShow', KEYBOARD_HEIGHT);
}

function blur(target) {
  if (focused?.tag !== target.tag) return;
  focused = null;
  send(target, 'topBlur', {}, 1);
  tellKeyboard('keyboardDidHide', 0);
}

function tellKeyboard(event, height) {
  const { width, height: bottom } = FRAME;
  const endCoordinates = { screenX: 0, screenY: bottom - height, width, height };
  emit(event, { duration: 0, easing: 'keyboard', endCoordinates });
}

/** Sends a view's events: some once, and its size whenever its content has changed. */
function layOut(target) {
  const inside = all(target.children).length;
  if (target.props.onLayout && laidOut.get(target.tag) !== inside) {
    // Nothing is measured here. The size is about that of the window, but changes with the content.
    const layout = { ...FRAME, height: FRAME.height - inside / 100 };
    later(() => send(target, 'topLayout', { layout }));
  }
  const isNew = !laidOut.has(target.tag);
  laidOut.set(target.tag, inside);
  if (!isNew) return;
  if (/Image/.test(target.view)) {
    const [source] = [target.props.source ?? target.props.src].flat();
    needResource(source?.uri);
    later(() =>
      send(target, 'topLoad', { source: { ...source, url: source?.uri, width: 100, height: 100 } }),
    );
    if (target.view === 'RCTImageView') later(() => send(target, 'topLoadEnd', {}));
  }
  if (/^(RNMapsMapView|NavView)$/.test(target.view)) {
    later(() => {
      madeMaps.add(target.tag);
      send(target, 'topMapReady', {});
    }, MAP_MS);
  }
  if (target.view === 'RNMapsMarker') needResource(target.props.image?.uri);
  if (target.view === 'RNCSafeAreaProvider') {
    const insets = { top: 24, right: 0, bottom: 16, left: 0 };
    later(() => send(target, 'topInsetsChange', { insets, frame: FRAME }));
  }
}

/** Reports what would make the two map libraries crash the app. */
function checkMaps(children, isInModal = false) {
  for (const { tag, view, props, children: inner } of children) {
    if (view === 'RNMapsMapView' && !natives.mapTakesEarlyPadding && !madeMaps.has(tag)) {
      const padding = JSON.stringify(props.mapPadding);
      if (!paddings.has(tag)) paddings.set(tag, padding);
      if (paddings.get(tag) !== padding) crash('NullPointerException: a padding without a map');
    }
    if (view === 'NavView') {
      if (isInModal) crash('No view found for the map: it looks in the main window only');
      if (props.myLocationEnabled) void needPermission();
    }
    checkMaps(inner, isInModal || view.endsWith('ModalHostView'));
  }
}

async function needPermission() {
  const { granted } = await expo.answers.ExpoLocation.getForegroundPermissionsAsync();
  if (!granted) crash('SecurityException: the map may not show where the phone is');
}

function all(children = [...surfaces.values()].flat()) {
  return children.flatMap((each) => [each, ...all(each.children)]);
}

const textOf = (target) =>
  target.view === 'RCTRawText' ? (target.props.text ?? '') : target.children.map(textOf).join('');

/** The name of a view: its text, its name for screen readers, or the hint in an empty field. */
const labelOf = ({ view, props, ...target }) => {
  if (view === 'RCTText') return textOf({ view, props, ...target });
  return props.accessibilityLabel ?? (view === 'AndroidTextInput' ? props.placeholder : undefined);
};

/** Opens the app's screen, as its Android activity does. */
exports.open = (surface = 11) =>
  outer.run(() =>
    global.RN$AppRegistry.runApplication(
      'main',
      { rootTag: surface, initialProps: {}, fabric: true },
      1,
    ),
  );

/** Everything that can be read or heard, in order. */
exports.texts = () => all().map(labelOf).filter(Boolean);
exports.tree = (children = [...surfaces.values()].flat(), indent = '') =>
  children
    .map(
      (each) =>
        `${indent}${each.view} ${labelOf(each) ?? ''}\n${exports.tree(each.children, `${indent}  `)}`,
    )
    .join('');

/** The native views, as the script has described them. */
exports.views = all;

function named(label) {
  const target = all().findLast((each) => labelOf(each) === label);
  if (!target) throw new Error(`Nothing on the screen is called "${label}".`);
  return target;
}

/** Whether this view, or one around it, says that it takes no touches now. */
exports.isOff = (label) =>
  all().some((each) => {
    const { busy, disabled } = each.props.accessibilityState ?? {};
    return (busy || disabled) && all([each]).includes(named(label));
  });

exports.press = (label) => {
  const target = named(label);
  const touch = (type, isDown) => {
    const point = { identifier: 0, pageX: 9, pageY: 9, locationX: 9, locationY: 9 };
    const finger = { ...point, timestamp: outer.now(), target: target.tag };
    const down = isDown ? [finger] : [];
    send(
      target,
      type,
      { ...finger, touches: down, targetTouches: down, changedTouches: [finger] },
      1,
    );
  };
  touch('topTouchStart', true);
  later(() => touch('topTouchEnd', false), 60);
};

/** Sends what a screen reader sends for a double tap. */
exports.activate = (label) =>
  send(named(label), 'topAccessibilityAction', { actionName: 'activate' }, 1);

/** Types into a field. The keyboard stays open, as on a phone. */
exports.write = (label, text) => {
  const target = named(label);
  focus(target);
  send(target, 'topChange', { text, eventCount: 1 }, 1);
};
