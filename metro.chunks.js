const { createHash } = require('node:crypto');
const path = require('node:path');
const { sourceMapString } = require('@expo/metro-config/build/serializer/sourceMap');

const loadInOrder = require('./metro.loader');

/**
 * Splits the browser's script into files. Expo puts everything that two screens share into one
 * file, which the page loads before its first screen, so each new screen would slow down every
 * start. Here, the page loads only what its first screens need. The rest is in files grouped by the
 * screens that use them. A screen loads only those that it needs, however many others there are.
 *
 * The scripts of the first page are 322 kB with this file and 549 kB without it (Brotli). That is
 * worth the private file of Expo's bundler that it imports.
 */
const FIRST_SCREENS = ['_layout.tsx', 'index.tsx', 'mode.tsx'];

/** On a slow connection, one more request costs about as much as this many unneeded bytes. */
const REQUEST_BYTES = 20_000;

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

/** Moves everything that only later screens need from the common file to files of its own. */
function cut(artifacts, graph, options) {
  const files = findFiles(artifacts, options);
  const { common, entry, first, later } = files;
  const neededBy = needsFrom(common, later, graph);

  const atStart = new Set([entry, ...first].flatMap(neededBy));
  const users = usersOf(files, neededBy);
  const isAtStart = ({ module }) => atStart.has(module) || !users.has(module);
  const definitions = definitionsOf(common, graph, options);
  const groups = groupByUsers(
    definitions.filter((definition) => !isAtStart(definition)),
    users,
  );

  const write = (name, part, metadata, after) =>
    filesOf(common, name, part, graph, options, metadata, after);
  const shared = groups.map((group) => write('shared', group, { isAsync: true }));
  const table = JSON.stringify({
    shared: shared.map(([file]) => urlOf(file)),
    needs: needsOf(later, shared, neededBy),
  });
  const loader = `(${loadInOrder})(${table});`;
  const smaller = write('__common', definitions.filter(isAtStart), {}, loader);
  replaceCommon(artifacts, files, [smaller, ...shared]);
}

/**
 * The files that matter here: the `common` one with everything that screens share, the `entry` that
 * starts the app, and those that are loaded `later`, the `first` screens among them.
 */
function findFiles(artifacts, { projectRoot }) {
  const all = artifacts.filter(({ type }) => type === 'js');
  const common = all.find(({ filename }) => path.basename(filename).startsWith('__common-'));
  if (!common) throw new Error('The bundler has no file of what the screens share.');
  const entry = all.find(({ metadata }) => metadata.requires.includes(common.filename));
  const later = all.filter(({ metadata }) => metadata.isAsync);
  const screens = path.join(projectRoot, 'screens');
  const first = FIRST_SCREENS.map((name) => {
    const file = later.find(({ metadata }) =>
      metadata.modulePaths.includes(path.join(screens, name)),
    );
    if (!file) throw new Error(`screens/${name} has no file of its own.`);
    return file;
  });
  return { all, common, entry, later, first, screens };
}

/** For each shared module, the files that need it. */
function usersOf({ later, screens }, neededBy) {
  const users = new Map();
  for (const file of later) {
    // The router loads all layouts at once, so they count as one user.
    const user = isLayout(file, screens) ? 'layouts' : file;
    for (const module of neededBy(file)) {
      users.set(module, (users.get(module) ?? new Set()).add(user));
    }
  }
  return users;
}

const isLayout = ({ metadata }, screens) =>
  metadata.modulePaths.some(
    (module) => module.startsWith(screens) && path.basename(module) === '_layout.tsx',
  );

/** For each file, the indexes of the shared ones that must be loaded before it. */
function needsOf(later, shared, neededBy) {
  const needs = {};
  for (const file of later) {
    const modules = new Set(neededBy(file));
    const found = [...shared.keys()].filter((index) =>
      shared[index][0].metadata.modulePaths.some((module) => modules.has(module)),
    );
    if (found.length > 0) needs[urlOf(file)] = found;
  }
  return needs;
}

/** Replaces the common file with its parts. The page loads the first part at once. */
function replaceCommon(artifacts, { all, common, entry, first }, parts) {
  const isCommon = ({ filename }) => filename.replace(/\.map$/, '') === common.filename;
  const others = artifacts.filter((file) => !isCommon(file));
  artifacts.splice(0, Infinity, ...others, ...parts.flat());
  const [[loadedFirst]] = parts;
  for (const { metadata } of all) {
    metadata.requires = metadata.requires.map((name) =>
      name === common.filename ? loadedFirst.filename : name,
    );
  }
  // The page also loads the first screens at once.
  for (const { filename, metadata } of first) {
    metadata.isAsync = false;
    entry.metadata.requires.push(filename);
  }
}

/** Returns a function that tells which modules of the common file another file needs to run. */
function needsFrom(common, later, graph) {
  const shared = new Set(common.metadata.modulePaths);
  const withOwnFile = new Set(later.flatMap(({ metadata }) => metadata.modulePaths));
  const answers = new Map();

  function find(modulePaths) {
    const found = new Set();
    const waiting = [...modulePaths];
    while (waiting.length > 0) {
      const { dependencies } = graph.dependencies.get(waiting.pop());
      for (const { absolutePath, data } of dependencies.values()) {
        // Modules that are imported later but have no file of their own must be loaded already.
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
 * Modules with the same users share a file. A small file joins another one if that saves more in
 * requests than it costs in bytes for those who need only one of the two.
 */
function groupByUsers(definitions, usersOf) {
  const groups = new Map();
  for (const definition of definitions) {
    const users = usersOf.get(definition.module);
    const key = users.has('layouts') ? 'layouts' : [...users].map(urlOf).sort().join();
    const group = groups.get(key) ?? { users, definitions: [], bytes: 0 };
    groups.set(key, group);
    group.definitions.push(definition);
    group.bytes += definition.code.length;
  }
  // Nothing joins the layouts, since no start may load more than they need.
  const layouts = groups.get('layouts');
  groups.delete('layouts');
  const joined = [];
  for (const group of [...groups.values()].sort((a, b) => b.bytes - a.bytes)) {
    const [best] = joined.toSorted((a, b) => savedBytes(b, group) - savedBytes(a, group));
    if (best && savedBytes(best, group) > 0) {
      best.users = new Set([...best.users, ...group.users]);
      best.definitions.push(...group.definitions);
      best.bytes += group.bytes;
    } else joined.push(group);
  }
  return [layouts, ...joined].filter(Boolean).map(({ definitions }) => definitions);
}

function savedBytes(one, other) {
  const both = [...one.users].filter((user) => other.users.has(user)).length;
  const onlyOne = one.users.size - both;
  const onlyOther = other.users.size - both;
  return both * REQUEST_BYTES - onlyOther * one.bytes - onlyOne * other.bytes;
}

/** The modules of a file with their code, which the file contains in the order of their ids. */
function definitionsOf({ source, metadata }, graph, options) {
  const modules = inOrder(metadata.modulePaths, graph, options);
  const code = source.replace(/(\n\/\/# .*)+\s*$/, '').split(/\n(?=__d\()/);
  if (code.length !== modules.length) throw new Error('The common file has an unknown form.');
  return modules.map((module, index) => ({ module, code: code[index] }));
}

function inOrder(modulePaths, graph, options) {
  const { platform, customTransformOptions } = graph.transformOptions;
  const context = { platform, environment: customTransformOptions?.environment ?? 'client' };
  const numberOf = (module) => options.createModuleId(module, context);
  return modulePaths.toSorted((a, b) => numberOf(a) - numberOf(b));
}

/** A file with a part of the common one, and its source map if the build asks for maps. */
function filesOf(common, name, definitions, graph, options, metadata, after = '') {
  const code = [...definitions.map(({ code }) => code), after].join('\n');
  const hash = createHash('md5').update(code).digest('hex');
  const filename = path.posix.join(path.posix.dirname(common.filename), `${name}-${hash}.js`);
  const modulePaths = definitions.map(({ module }) => module);
  const file = {
    ...common,
    filename,
    source: code,
    metadata: { ...common.metadata, ...metadata, modulePaths },
  };
  if (!options.serializerOptions?.includeSourceMaps) return [file];
  file.source += `\n//# sourceMappingURL=/${filename}.map`;
  const modules = modulePaths.map((module) => ({
    ...graph.dependencies.get(module),
    path: `/${path.relative(options.projectRoot, module)}`,
  }));
  const source = sourceMapString(modules, { ...options, excludeSource: false });
  return [file, { ...common, type: 'map', filename: `${filename}.map`, metadata: {}, source }];
}

const urlOf = ({ filename }) => `/${filename}`;
