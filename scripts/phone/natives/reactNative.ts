import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';

import { filesBelow } from './files';

/** A type as React Native's code generator describes it. `type` decides about the other fields. */
export interface NativeType {
  type: string;
  name?: string;
  typeAnnotation?: NativeType;
  elementType?: NativeType;
  returnTypeAnnotation?: NativeType;
  params?: { name: string; optional: boolean; typeAnnotation: NativeType }[];
  properties?: { name: string; optional: boolean; typeAnnotation: NativeType }[];
}

export interface ModuleSpec {
  aliases: Record<string, NativeType>;
  methods: { name: string; typeAnnotation: NativeType }[];
  events: { name: string }[];
}

interface Parser {
  parseFile(file: string): {
    modules?: Record<
      string,
      {
        aliasMap: ModuleSpec['aliases'];
        spec: { methods: ModuleSpec['methods']; eventEmitters: ModuleSpec['events'] };
      }
    >;
  };
}

const CORE = 'node_modules/react-native/src/private';
const SPEC_FILE = /^Native.*(?<!\.d|IOS)\.(js|ts)$/;
const LOOK_UP = /TurboModuleRegistry\s*\.get(?:Enforcing)?\s*(?:<[^>]*>)?\(\s*['"](\w+)['"]/;

/**
 * Finds the definition of a native module by its name, with React Native's own code generator.
 * Returns null if the app has no such module. Each file is parsed only when it is needed.
 */
export function moduleSpecs(libraries: string[]): (name: string) => ModuleSpec | null {
  const require = createRequire(path.resolve('package.json'));
  const { FlowParser } = require('@react-native/codegen/lib/parsers/flow/parser');
  const { TypeScriptParser } = require('@react-native/codegen/lib/parsers/typescript/parser');
  const parsers: Record<string, Parser> = {
    '.js': new FlowParser(),
    '.ts': new TypeScriptParser(),
  };

  const files = new Map<string, string>();
  for (const folder of [CORE, ...libraries.flatMap(specFolder)]) {
    for (const file of filesBelow(folder, SPEC_FILE)) {
      const name = LOOK_UP.exec(readFileSync(file, 'utf8'))?.[1];
      if (name) files.set(name, file);
    }
  }

  const known = new Map<string, ModuleSpec | null>();
  return (name) => {
    const file = files.get(name);
    if (!known.has(name)) known.set(name, file ? parse(file) : null);
    return known.get(name) ?? null;
  };

  function parse(file: string): ModuleSpec | null {
    const [found] = Object.values(parsers[path.extname(file)]?.parseFile(file).modules ?? {});
    if (!found) return null;
    const { methods, eventEmitters } = found.spec;
    return { aliases: found.aliasMap, methods, events: eventEmitters };
  }
}

function specFolder(library: string): string[] {
  const { codegenConfig } = JSON.parse(readFileSync(path.join(library, 'package.json'), 'utf8'));
  const folder = codegenConfig?.jsSrcsDir && path.join(library, codegenConfig.jsSrcsDir);
  return folder && existsSync(folder) ? [folder] : [];
}

const FLAGS =
  'node_modules/react-native/ReactAndroid/src/main/java/com/facebook/react/internal/featureflags';
const FLAG_FILES = [
  'ReactNativeFeatureFlagsDefaults.kt',
  'ReactNativeNewArchitectureFeatureFlagsDefaults.kt',
];

/** React Native's feature flags, as in a normal Android app of the stable version. */
export function featureFlags(): Record<string, boolean | number> {
  const text = FLAG_FILES.map((name) => readFileSync(path.join(FLAGS, name), 'utf8')).join('\n');
  const flags = text.matchAll(/override fun (\w+)\(\): \w+ = ([\w.]+)/g);
  return Object.fromEntries(
    Array.from(flags, ([, flag, value = '0']) => [flag, JSON.parse(value)]),
  );
}
