import type { SecureStore } from './types';

/**
 * The phone's keystore takes only letters, digits, ".", "-" and "_" in a key and about 2,000 bytes
 * in a value. This layer lifts both limits over any store that has them.
 *
 * A long value is written in parts under keys of its own; the entry under the real key then only
 * says how many there are. The parts are written before the entry and the former ones deleted after
 * it, so that a background task that reads at any moment finds a whole value.
 */
const MOST_CHARACTERS = 600; // at most 1,800 bytes in UTF-8
const ENTRY = /^kelto-parts:(\d+):([0-9a-z]+)$/;

export function withoutLimits(store: SecureStore, newMark: () => string = randomMark): SecureStore {
  /**
   * The parts of the value that is about to be replaced or deleted. A value that the keystore can
   * no longer decrypt counts as none. Otherwise, nothing could be stored under its name until the
   * app's data is cleared.
   */
  const formerParts = async (name: string) =>
    partNames(name, await store.getItem(name).catch(() => null)) ?? [];

  return {
    async getItem(key) {
      const name = encodeKey(key);
      for (let attempt = 0; ; attempt += 1) {
        const entry = await store.getItem(name);
        const parts = partNames(name, entry);
        if (!parts) return entry;
        const texts = await Promise.all(parts.map((part) => store.getItem(part)));
        if (texts.every((text) => text !== null)) return texts.join('');
        // Replaced by a newer value while we were reading: its entry is in place by now.
        if (attempt === 2) throw new Error(`The secure store lost a part of "${key}".`);
      }
    },

    async setItem(key, value) {
      const name = encodeKey(key);
      const former = await formerParts(name);
      if (value.length <= MOST_CHARACTERS && !ENTRY.test(value)) {
        await store.setItem(name, value);
      } else {
        const texts = split(value);
        const entry = `kelto-parts:${texts.length}:${newMark()}`;
        const parts = partNames(name, entry) ?? [];
        await Promise.all(parts.map((part, index) => store.setItem(part, texts[index] ?? '')));
        await store.setItem(name, entry);
      }
      await Promise.all(former.map((part) => store.deleteItem(part)));
    },

    async deleteItem(key) {
      const name = encodeKey(key);
      const parts = await formerParts(name);
      await store.deleteItem(name);
      await Promise.all(parts.map((part) => store.deleteItem(part)));
    },
  };
}

/**
 * Converts a key to a name that the keystore accepts. Two keys never get the same one, and an
 * allowed key stays as it is, unless it contains ".x".
 */
export function encodeKey(key: string): string {
  return key.replace(
    /\.(?=x)|[^\w.-]/gu,
    (character) => `.x${(character.codePointAt(0) ?? 0).toString(16)}.`,
  );
}

function partNames(name: string, entry: string | null): string[] | undefined {
  const [, count, mark] = entry?.match(ENTRY) ?? [];
  if (!count) return undefined;
  return Array.from({ length: Number(count) }, (_, index) => `${name}.part.${mark}.${index}`);
}

function split(value: string): string[] {
  const texts: string[] = [];
  for (let start = 0; start < value.length;) {
    let end = start + MOST_CHARACTERS;
    // Don't cut between the two halves of one character: each part must be valid text.
    const last = value.charCodeAt(end - 1);
    if (end < value.length && last >= 0xd800 && last <= 0xdbff) end -= 1;
    texts.push(value.slice(start, end));
    start = end;
  }
  return texts;
}

function randomMark(): string {
  return Math.random().toString(36).slice(2, 10) || '0';
}
