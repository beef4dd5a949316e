const { createHash } = require('node:crypto');
const path = require('node:path');

/**
 * Expo puts all that two routes share into one file, which the page loads before its first screen:
 * with each screen that is built, every start gets slower. Here that file keeps only what the start
 * needs. The rest comes with the first route that uses it, in a file for each side of the app. And
 * what a first visit shows comes with the page, instead of one file after the other.
 */
const START = ['_layout.tsx', 'index.tsx', 'mode.tsx'];

module.exports = function withChunks(config) {
  const serialize = config.serializer.customSerializer;
  const screens = path.join(config.projectRoot, 'screens');
  config.serializer.customSerializer = async (entry, preModules, graph, options) => {
    const bundle = await serialize(entry, preModules, graph, options);
    if (graph.transformOptions.platform === 'web' && bundle.artifacts) {
      arrange(bundle.artifacts, { graph, options, screens });
    }
    return bundle;
  };
  return config;
};

function arrange(artifacts, { graph, options, screens }) {
  const files = artifacts.filter(({ type }) => type === 'js');
  const common = files.find(({ filename }) => /__common-[^/]+$/.test(filename));
  // A source map describes the files as they were.
  if (!common || files.length < artifacts.length) return;
  const entry = files.find(({ metadata }) => metadata.requires.includes(common.filename));
  const later = files.filter(({ metadata }) => metadata.isAsync);
  const first = START.map((name) => {
    const route = path.join(screens, name);
    return later.find(({ metadata }) => metadata.modulePaths.includes(route));
  }).filter(Boolean);

  const needs = sharedNeeds({ graph, common, later });
  const atStart = new Set([entry, ...first].flatMap(needs));
  const sides = new Map();
  for (const file of later) {
    const isPassenger = file.metadata.modulePaths.some((module) =>
      module.startsWith(path.join(screens, 'passenger') + path.sep),
    );
    for (const module of needs(file)) {
      const known = sides.get(module) ?? new Set();
      sides.set(module, known.add(isPassenger ? 'passenger' : 'driver'));
    }
  }
  const partOf = (module) =>
    atStart.has(module) || !sides.has(module)
      ? '__common'
      : `shared-${[...sides.get(module)].sort().join('-')}`;

  const parts = new Map();
  for (const { module, code } of definitions(common, { graph, options })) {
    const name = partOf(module);
    const part = parts.get(name) ?? { modules: [], code: [] };
    part.modules.push(module);
    part.code.push(code);
    parts.set(name, part);
  }
  const { __common: kept, ...moved } = Object.fromEntries(parts);
  const shared = Object.entries(moved).map(([name, { modules, code }]) => {
    const source = code.join('\n');
    const metadata = { ...common.metadata, isAsync: true, modulePaths: modules };
    return { ...common, filename: renamed(common, name, source), source, metadata };
  });
  artifacts.push(...shared);

  // Which files a route's own one must not come without.
  const companions = {};
  for (const file of later) {
    const wanted = new Set(needs(file));
    const found = shared.filter(({ metadata }) => metadata.modulePaths.some((m) => wanted.has(m)));
    if (found.length > 0)
      companions[`/${file.filename}`] = found.map((each) => `/${each.filename}`);
  }
  const formerName = common.filename;
  common.source = `(${loadTogether})(${JSON.stringify(companions)});\n${kept.code.join('\n')}`;
  common.metadata.modulePaths = kept.modules;
  common.filename = renamed(common, '__common', common.source);
  for (const { metadata } of files) {
    metadata.requires = metadata.requires.map((name) =>
      name === formerName ? common.filename : name,
    );
  }
  for (const file of first) {
    file.metadata.isAsync = false;
    entry.metadata.requires.push(file.filename);
  }
}

/** Runs in the page: the bundler's own loader, once it is there, brings a route's companions along. */
function loadTogether(companions) {
  let load;
  Object.defineProperty(globalThis, '__loadBundleAsync', {
    get: () => load,
    set: (loadOne) => {
      load = (file) => Promise.all([...(companions[file] ?? []), file].map(loadOne));
    },
  });
}

/** Yields a function: which modules of the common file a file can't run without. */
function sharedNeeds({ graph, common, later }) {
  const shared = new Set(common.metadata.modulePaths);
  const hasOwnFile = new Set(later.flatMap(({ metadata }) => metadata.modulePaths));
  const answers = new Map();
  return (file) => {
    if (answers.has(file)) return answers.get(file);
    const found = new Set();
    const waiting = [...file.metadata.modulePaths];
    while (waiting.length > 0) {
      for (const { absolutePath, data } of graph.dependencies
        .get(waiting.pop())
        .dependencies.values()) {
        // What is imported later and lies in the common file is expected to be there already.
        const comesLater = data.data.asyncType && hasOwnFile.has(absolutePath);
        if (comesLater || !shared.has(absolutePath) || found.has(absolutePath)) continue;
        found.add(absolutePath);
        waiting.push(absolutePath);
      }
    }
    answers.set(file, [...found]);
    return answers.get(file);
  };
}

/** The modules of a file and their code, which stands there in the order of their numbers. */
function definitions({ source, metadata }, { graph, options }) {
  const { platform, customTransformOptions } = graph.transformOptions;
  const context = { platform, environment: customTransformOptions?.environment ?? 'client' };
  const number = (module) => options.createModuleId(module, context);
  const modules = metadata.modulePaths.toSorted((a, b) => number(a) - number(b));
  const code = source.split(/\n(?=__d\()/);
  if (code.length !== modules.length) throw new Error('The common file has an unknown form.');
  return modules.map((module, index) => ({ module, code: code[index] }));
}

function renamed({ filename }, name, source) {
  const hash = createHash('md5').update(source).digest('hex');
  return path.posix.join(path.posix.dirname(filename), `${name}-${hash}.js`);
}
