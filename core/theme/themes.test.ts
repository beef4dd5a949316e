import { act, renderHook } from '@testing-library/react-native';

import { texts } from '@/core/ui/texts';

import * as driver from './driverTheme';
import * as passenger from './passengerTheme';
import type { ColorProperty } from './themedStyles';

type Case = [entry: string, property: ColorProperty, light: string, dark: string];

const inTheDark = (theme: typeof driver | typeof passenger, [entry, property, light]: Case) => {
  theme.setActiveThemeMode('dark');
  const sheet = theme.createThemedStyleSheet(() => ({ [entry]: { [property]: light } }));
  return (sheet[entry] as Record<string, string>)[property];
};

afterEach(() => {
  driver.setActiveThemeMode('light');
  passenger.setActiveThemeMode('light');
});

test.each<Case>([
  ['page', 'backgroundColor', '#FFFFFF', '#0D1D30'],
  ['page', 'backgroundColor', '#FFF7E4', '#3B2D0F'],
  ['page', 'backgroundColor', '#E9F8F0', '#123526'],
  ['page', 'backgroundColor', '#EEF4FA', '#102B49'],
  ['page', 'backgroundColor', '#FFF0F1', '#132A44'],
  ['page', 'backgroundColor', '#b6f000', '#b6f000'],
  ['page', 'backgroundColor', '#ABCD', '#ABCD'],
  ['page', 'backgroundColor', 'transparent', 'transparent'],
  ['page', 'backgroundColor', 'rgba(255,255,255,0.12)', 'rgba(19,40,66,0.55)'],
  ['page', 'backgroundColor', 'rgb(255, 255, 255)', 'rgba(19,40,66,1.00)'],
  ['card', 'backgroundColor', 'rgba(7,30,70,0.08)', '#132A44'],
  ['overlay', 'backgroundColor', 'rgba(7,30,70,0.08)', 'rgba(7,30,70,0.08)'],
  ['card', 'borderColor', 'rgba(7,30,70,0.08)', '#2A4764'],
  ['card', 'borderTopColor', '#DCE5EF', '#2A4764'],
  ['title', 'color', '#10243E', '#F6F9FC'],
  ['title', 'color', '#66788D', '#A8B7C9'],
  ['title', 'color', '#0757E8', '#85B8FF'],
  ['title', 'color', '#85B8FF', '#A8B7C9'],
  ['title', 'color', '#071E46', '#071E46'],
  ['card', 'shadowColor', '#FFFFFF', '#FFFFFF'],
])('driver: in dark mode, %s with %s %s becomes %s', (...each) => {
  expect(inTheDark(driver, each)).toBe(each[3]);
});

test.each<Case>([
  ['primaryButtonText', 'color', '#071E46', '#071E46'],
  ['title', 'color', '#071E46', '#F4F7FB'],
  ['title', 'color', '#16875E', '#58D39B'],
  ['title', 'color', '#85B8FF', '#85B8FF'],
  ['title', 'color', '#667A90', '#A5B3C6'],
  ['card', 'backgroundColor', 'rgba(255,255,255,0.18)', '#132842'],
  ['card', 'backgroundColor', '#FFF', '#0C192B'],
  ['card', 'backgroundColor', '#E2F2B7', '#33280F'],
  ['card', 'backgroundColor', '#F5FBE8', '#142218'],
  ['card', 'backgroundColor', '#EEF4FF', '#102540'],
  ['card', 'backgroundColor', '#FDEAEA', '#10223A'],
  ['card', 'borderColor', '#FFFFFF', '#21344D'],
  ['card', 'borderColor', '#2D7BF2', '#2D7BF2'],
])('passenger: in dark mode, %s with %s %s becomes %s', (...each) => {
  expect(inTheDark(passenger, each)).toBe(each[3]);
});

test.each([driver, passenger])(
  'text on lime keeps its colour in dark mode, whatever its name',
  (theme) => {
    theme.setActiveThemeMode('dark');
    const sheet = theme.createThemedStyleSheet(() => ({
      title: { ...texts.strong, ...texts.onLime },
    }));
    expect(sheet.title).toEqual({ ...texts.strong, color: '#071E46' });
  },
);

test('a sheet follows the mode, is made once for each, and can be listed and spread', () => {
  const factory = jest.fn((c: typeof driver.C) => ({
    card: { flex: 1, backgroundColor: c.surface },
    brand: { backgroundColor: '#FFFFFF', __keltoFixedColors: true },
  }));
  const sheet = driver.createThemedStyleSheet(factory);
  expect(factory).not.toHaveBeenCalled();
  expect({ ...sheet.card }).toEqual({ flex: 1, backgroundColor: '#FFFFFF' });

  driver.setActiveThemeMode('dark');
  expect(sheet.card.backgroundColor).toBe('#0D1D30');
  expect(sheet.brand).toEqual({ backgroundColor: '#FFFFFF' });
  expect(Object.keys(sheet)).toEqual(['card', 'brand']);
  expect('card' in sheet).toBe(true);
  expect({ ...sheet }).toHaveProperty('brand');

  driver.setActiveThemeMode('light');
  expect(sheet.card.backgroundColor).toBe('#FFFFFF');
  expect(factory).toHaveBeenCalledTimes(2);
});

test('a component that memoises its styles gets new ones when the mode changes', () => {
  const sheet = passenger.createThemedStyleSheet((c) => ({ row: { backgroundColor: c.surface } }));
  const { result } = renderHook(() => passenger.useThemed(sheet));
  const { styles, colors } = result.current;
  act(() => passenger.setActiveThemeMode('dark'));

  expect(result.current.styles.row).toEqual({ backgroundColor: '#0C192B' });
  expect(result.current.colors.text).toBe('#F4F7FB');
  // Styles that a component still holds keep the old mode's colours, so that it sees a difference.
  expect(styles.row).toEqual({ backgroundColor: '#FFFFFF' });
  expect(colors.text).toBe('#0B2441');
});
