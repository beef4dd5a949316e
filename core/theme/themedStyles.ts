import { useSyncExternalStore } from 'react';
import { type ImageStyle, StyleSheet, type TextStyle, type ViewStyle } from 'react-native';

import type { ActiveMode } from './activeMode';
import type { ThemeMode } from './themeMode';

/**
 * Screens write their styles once, with light colours. The dark variant follows by rule, so that a
 * screen can't forget it.
 */

export type StyleEntry = (ViewStyle | TextStyle | ImageStyle) & {
  /** Whether the entry keeps its literal colours in dark mode. */
  __keltoFixedColors?: boolean;
};

export type ColorProperty = (typeof COLOR_PROPERTIES)[number];

const COLOR_PROPERTIES = [
  'backgroundColor',
  'color',
  'borderColor',
  'borderTopColor',
  'borderBottomColor',
  'borderLeftColor',
  'borderRightColor',
  'shadowColor',
  'textDecorationColor',
] as const;

/** The dark colour for a literal one, by the name of its entry and the property that it fills. */
export type DarkRule = (entryName: string, property: ColorProperty, value: string) => string;

/** Creates `createThemedStyleSheet` and the hooks with which the screens of one side are styled. */
export function createThemedStyles<Tokens extends object>(
  tokens: Tokens,
  activeMode: ActiveMode,
  toDark: DarkRule,
) {
  const currentSheets = new WeakMap<object, () => object>();
  const colors: Partial<Record<ThemeMode, Tokens>> = {};

  function adapt(name: string, entry: StyleEntry, mode: ThemeMode): StyleEntry {
    if (entry === null || typeof entry !== 'object' || Array.isArray(entry)) return entry;
    const { __keltoFixedColors: isFixed, ...style } = entry;
    if (isFixed || mode === 'light') return style;
    const colors = style as Partial<Record<ColorProperty, unknown>>;
    for (const property of COLOR_PROPERTIES) {
      const value = colors[property];
      if (typeof value === 'string') colors[property] = toDark(name, property, value);
    }
    return style;
  }

  /** Reads from the sheet of the active mode. Each mode's sheet is built once, on first use. */
  function createThemedStyleSheet<Sheet extends Record<string, StyleEntry>>(
    factory: (tokens: Tokens) => Sheet,
  ): Sheet {
    const sheets: Partial<Record<ThemeMode, Sheet>> = {};

    function current(): Sheet {
      const mode = activeMode.get();
      return (sheets[mode] ??= build(mode));
    }

    function build(mode: ThemeMode): Sheet {
      const entries = Object.entries(factory(tokens));
      return StyleSheet.create(
        Object.fromEntries(entries.map(([name, entry]) => [name, adapt(name, entry, mode)])),
      ) as Sheet;
    }

    const sheet = new Proxy({} as Sheet, {
      get: (_, name) => Reflect.get(current(), name),
      has: (_, name) => Reflect.has(current(), name),
      ownKeys: () => Reflect.ownKeys(current()),
      getOwnPropertyDescriptor(_, name) {
        const descriptor = Reflect.getOwnPropertyDescriptor(current(), name);
        // A proxy may only report members that its target lacks when they are configurable.
        return descriptor && { ...descriptor, configurable: true };
      },
    });
    currentSheets.set(sheet, current);
    return sheet;
  }

  /** The colours of the active mode. The component renders again when the mode changes. */
  function useColors(): Tokens {
    const mode = useSyncExternalStore(activeMode.subscribe, activeMode.get, activeMode.get);
    // Use a plain copy for each mode. Unlike the live tokens, it never changes after it was handed
    // out.
    return (colors[mode] ??= { ...tokens });
  }

  /** The same, with the styles of a sheet. */
  function useThemed<Sheet extends object>(sheet: Sheet): { styles: Sheet; colors: Tokens } {
    const current = useColors();
    return { styles: currentSheets.get(sheet)?.() as Sheet, colors: current };
  }

  return { createThemedStyleSheet, useColors, useThemed };
}

/** Tokens whose value is looked up in the active mode's palette each time they are read. */
export function createTokens<Palette extends Record<string, string>, Fixed extends object>(
  palettes: Record<ThemeMode, Palette>,
  activeMode: () => ThemeMode,
  others: Fixed,
): Palette & Fixed {
  const tokens = Object.defineProperties({}, Object.getOwnPropertyDescriptors(others));
  for (const name of Object.keys(palettes.light)) {
    Object.defineProperty(tokens, name, {
      enumerable: true,
      get: () => palettes[activeMode()][name],
    });
  }
  return tokens as Palette & Fixed;
}

export const fonts = {
  regular: 'Manrope_400Regular',
  medium: 'Manrope_500Medium',
  bold: 'Manrope_700Bold',
  black: 'Manrope_800ExtraBold',
} as const;
