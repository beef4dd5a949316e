const { createHash } = require('node:crypto');
const path = require('node:path');

/**
 * How the browser's script is cut into files. Expo puts all that two routes share into one file, which
 * the page loads before its first screen: each new screen would make every start slower. Here that file
 * keeps what the start needs, and the rest comes with the first route that uses it. What a first visit
 * shows comes with the page, instead of one file after the other.
 */
const START = ['_layout.tsx', 'index.tsx', 'mode.tsx'];

module.exports = function withChunks(config) {
  const serialize = config.serializer.customSerializer;
  config.serializer.customSerializer = async (entryPoint, preModules, graph, options) => {
    const bundle = await serialize(entryPoint, preModules, graph, options);
    const isBrowser = graph.transformOptions.platform === 'web';
    if (isBrowser && !options.dev && bundle.artifacts) cut(bundle.artifacts, graph, options);
    return bundle;
  };
  return config;
};

function cut(artifacts, graph, options) {
  const files = artifacts.filter(({ type }) => type === 'js');
  const common = files.find(({ filename }) => path.basename(filename).startsWith('__common-'));
  // Source maps describe the files as they were.
  if (!common || artifacts.some(({ type }) => type === 'map')) return;
  const root = options.projectRoot;
  const entry = files.find(({ metadata }) => metadata.requires.includes(common.filename));
  const routes = files.filter(({ metadata }) => metadata.isAsync);
  const start = routes.filter(({ metadata }) =>
    START.some((name) => metadata.modulePaths.includes(path.join(root, 'screens', name))),
  );

  const sharedNeeds = needsFrom(common, routes, graph);
  const atStart = new Set([entry, ...start].flatMap(sharedNeeds));
  const users = new Map();
  for (const route of routes) {
    const user = userOf(route, root);
    for (const module of sharedNeeds(route)) {
      users.set(module, (users.get(module) ?? new Set()).add(user));
    }
  }
  const partOf = (module) => {
    const known = users.get(module);
    if (!known || atStart.has(module)) return '__common';
    const first = ['layouts', 'entrance'].find((user) => known.has(user));
    return `shared-${first ?? [...known].sort().join('-')}`;
  };

  const parts = new Map();
  for (const definition of definitions(common, graph, options)) {
    const name = partOf(definition.module);
    parts.set(name, [...(parts.get(name) ?? []), definition]);
  }
  const kept = parts.get('__common') ?? [];
  parts.delete('__common');
  const shared = Array.from(parts, ([name, part]) => fileOf(common, name, part, { isAsync: true }));
  const companions = {};
  for (const route of routes) {
    const needed = new Set(sharedNeeds(route));
    const found = shared.filter(({ metadata }) => metadata.modulePaths.some((m) => needed.has(m)));
    if (found.length > 0) companions[urlOf(route)] = found.map(urlOf);
  }

  const loader = `(${loadTogether})(${JSON.stringify(companions)});`;
  const smaller = fileOf(common, '__common', kept, {}, loader);
  artifacts.splice(artifacts.indexOf(common), 1, smaller, ...shared);
  for (const { metadata } of files) {
    metadata.requires = metadata.requires.map((name) =>
      name === common.filename ? smaller.filename : name,
    );
  }
  for (const { filename, metadata } of start) {
    metadata.isAsync = false;
    entry.metadata.requires.push(filename);
  }
}

/** Runs in the page. The bundler's own loader, once it is there, brings a route's companions along. */
function loadTogether(companions) {
  let load;
  Object.defineProperty(globalThis, '__loadBundleAsync', {
    get: () => load,
    set: (loadOne) => {
      load = (url) => Promise.all([...(companions[url] ?? []), url].map(loadOne));
    },
  });
}

/** Yields a function that tells which modules of the common file another file can't run without. */
function needsFrom(common, routes, graph) {
  const shared = new Set(common.metadata.modulePaths);
  const withOwnFile = new Set(routes.flatMap(({ metadata }) => metadata.modulePaths));
  const answers = new Map();

  function find(modulePaths) {
    const found = new Set();
    const waiting = [...modulePaths];
    while (waiting.length > 0) {
      const { dependencies } = graph.dependencies.get(waiting.pop());
      for (const { absolutePath, data } of dependencies.values()) {
        // What is imported later but has no file of its own must be there already.
        const isLater = data.data.asyncType && withOwnFile.has(absolutePath);
        if (isLater || !shared.has(absolutePath) || found.has(absolutePath)) continue;
        found.add(absolutePath);
        waiting.push(absolutePath);
      }
    }
    return [...found];
  }

  return (file) => {
    if (!answers.has(file)) answers.set(file, find(file.metadata.modulePaths));
    return answers.get(file);
  };
}

/**
 * For whom a file is. The router fetches all layouts at once, and next comes the sign-in: what these
 * share must not bring along what only later screens need.
 */
function userOf({ metadata }, root) {
  const names = metadata.modulePaths.map((module) => path.relative(root, module));
  const holds = (pattern) => names.some((name) => pattern.test(name));
  if (holds(/^screens\b.*\b_layout\.tsx$/)) return 'layouts';
  if (holds(/^screens\b.*\b(login|onboarding)\.tsx$/)) return 'entrance';
  return holds(/^(screens.)?passenger\b/) ? 'passenger' : 'driver';
}

/** The modules of a file with their code, which stands there in the order of their numbers. */
function definitions({ source, metadata }, graph, options) {
  const { platform, customTransformOptions } = graph.transformOptions;
  const context = { platform, environment: customTransformOptions?.environment ?? 'client' };
  const numberOf = (module) => options.createModuleId(module, context);
  const modules = metadata.modulePaths.toSorted((a, b) => numberOf(a) - numberOf(b));
  const code = source.split(/\n(?=__d\()/);
  if (code.length !== modules.length) throw new Error('The common file has an unknown form.');
  return modules.map((module, index) => ({ module, code: code[index] }));
}

function fileOf(common, name, part, metadata, before = '') {
  const source = [before, ...part.map(({ code }) => code)].join('\n');
  const hash = createHash('md5').update(source).digest('hex');
  return {
    ...common,
    filename: path.posix.join(path.posix.dirname(common.filename), `${name}-${hash}.js`),
    source,
    metadata: {
      ...common.metadata,
      ...metadata,
      modulePaths: part.map(({ module }) => module),
    },
  };
}

const urlOf = ({ filename }) => `/${filename}`;
