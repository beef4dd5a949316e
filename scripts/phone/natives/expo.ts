import { readFileSync } from 'node:fs';
import path from 'node:path';

import { filesBelow } from './files';

interface Members {
  /** `inputs` are Kotlin types, or null if the definition doesn't name them. */
  functions: Map<string, { isAsync: boolean; inputs: string[] | null }>;
  constants: string[];
}

export interface ExpoDefinition extends Members {
  classes: Map<string, Members>;
  views: Map<string, { props: string[]; events: string[] }>;
}

export interface ExpoPackage {
  projects: { sourceDir: string; modules: { classifier: string }[] }[];
}

/** Expo's modules by name, as defined in their Kotlin code. */
export function expoDefinitions(packages: ExpoPackage[]): Map<string, ExpoDefinition> {
  const found = new Map<string, ExpoDefinition>();
  for (const { sourceDir, modules } of packages.flatMap(({ projects }) => projects)) {
    const files = modules.length > 0 ? [...filesBelow(sourceDir, /\.kt$/)] : [];
    for (const { classifier } of modules) {
      const title = classifier.split('.').at(-1) ?? '';
      const file = files.find((each) => path.basename(each) === `${title}.kt`);
      const text = file ? readFileSync(file, 'utf8') : '';
      const start = text.indexOf('ModuleDefinition {');
      if (start >= 0) found.set(moduleName(text) ?? title, definition(block(text, start)));
    }
  }
  return found;
}

/** The module's name, from the definition or from a constant in the file. */
function moduleName(text: string): string | undefined {
  const [, name, constant] = /\bName\((?:"(\w+)"|(\w+))\)/.exec(text) ?? [];
  return name ?? new RegExp(`\\bval ${constant} = "(\\w+)"`).exec(text)?.[1];
}

function definition(text: string): ExpoDefinition {
  const classes = new Map<string, Members>();
  const views: ExpoDefinition['views'] = new Map();
  let own = text;
  const takeOut = (head: string) => {
    const body = block(text, text.indexOf(head));
    own = own.replace(body, '');
    return body;
  };
  for (const [head, title = ''] of text.matchAll(/\bClass\((?:"\w+",\s*)?(\w+)::class[^{]*\{/g)) {
    classes.set(/"(\w+)"/.exec(head)?.[1] ?? title, members(takeOut(head)));
  }
  for (const [head, named] of text.matchAll(/\b(?:View|ExpoUIView)\((?:"(\w+)")?[^)]*\)\s*\{/g)) {
    const body = takeOut(head);
    const events = /\bEvents\(([^)]*)\)/.exec(body)?.[1] ?? '';
    views.set(named ?? /\bName\("(\w+)"\)/.exec(body)?.[1] ?? '', {
      props: firstGroups(body, /\bProp(?:<[^"]*>)?\(\s*"(\w+)"/g),
      events: firstGroups(events, /"(\w+)"/g),
    });
  }
  return { ...members(own), classes, views };
}

const FUNCTION =
  /\b(Async)?Function(?:<[^"]*>)?\(\s*"(\w+)"\s*(?:,|\)\s*(?:Coroutine\s*)?\{([^{}]*?)->)?/g;

function members(text: string): Members {
  const functions: Members['functions'] = new Map();
  for (const [, isAsync, name = '', inputs] of text.matchAll(FUNCTION)) {
    functions.set(name, {
      isAsync: Boolean(isAsync),
      inputs: inputs === undefined ? null : inputsOf(inputs),
    });
  }
  return { functions, constants: firstGroups(text, /\bConstant(?:<[^"]*>)?\(\s*"(\w+)"/g) };
}

/** The types of the parameters that the script passes to a function. */
const inputsOf = (text: string) =>
  text
    .split(/,\s*(?=\w+\s*:)/)
    .map((input) => input.split(':').slice(1).join(':').trim())
    .filter((type) => type && type !== 'Promise');

const firstGroups = (text: string, pattern: RegExp) =>
  Array.from(text.matchAll(pattern), ([, name = '']) => name);

/** The text from `start` to the end of the first {…} after it. */
function block(text: string, start: number): string {
  let depth = 0;
  for (let at = text.indexOf('{', start); at < text.length; at += 1) {
    if (text[at] === '{') depth += 1;
    if (text[at] === '}') depth -= 1;
    if (depth === 0) return text.slice(start, at + 1);
  }
  return text.slice(start);
}
