import { createContext, useContext } from 'react';

import {
  type C,
  createThemedStyleSheet as driverSheet,
  useThemed as useDriver,
} from './driverTheme';
import {
  type colors,
  createThemedStyleSheet as passengerSheet,
  useThemed as usePassenger,
} from './passengerTheme';
import type { StyleEntry } from './themedStyles';

export { fonts } from './themedStyles';

/**
 * The palette of the components that both sides share. The passenger's theme provider sets its own.
 */
export const SideContext = createContext<'driver' | 'passenger'>('driver');

/** The colours that both palettes have, for components that appear on both sides. */
export type SideColors = Record<keyof typeof C & keyof typeof colors, string>;

/**
 * A style sheet for components that appear on both sides. `useSideThemed` picks the styles of the
 * current side.
 */
export const createSideStyleSheet = <Sheet extends Record<string, StyleEntry>>(
  factory: (tokens: SideColors) => Sheet,
) => ({ driver: driverSheet<Sheet>(factory), passenger: passengerSheet<Sheet>(factory) });

export function useSideThemed<Sheet extends object>(sheets: {
  driver: Sheet;
  passenger: Sheet;
}): { styles: Sheet; colors: SideColors } {
  const driver = useDriver(sheets.driver);
  const passenger = usePassenger(sheets.passenger);
  return useContext(SideContext) === 'driver' ? driver : passenger;
}

const NO_STYLES = createSideStyleSheet(() => ({}));

export const useSideColors = () => useSideThemed(NO_STYLES).colors;
