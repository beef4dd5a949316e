import { act, fireEvent, screen } from 'expo-router/testing-library';
import type { ReactNode } from 'react';

import { startUnit, stopUnit } from '@/backend/units/units';
import { getPreferredMode, setPreferredMode } from '@/core/session/preferredMode';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { ModeEntryContext } from './modeEntry';
import { ModeScreen } from './ModeScreen';

const entry = { fontsReady: true, reportReady: jest.fn() };
const Frame = ({ children }: { children: ReactNode }) => (
  <ModeEntryContext.Provider value={entry}>{children}</ModeEntryContext.Provider>
);

const service = serviceInTests();
beforeEach(() => {
  entry.reportReady.mockClear();
});

async function openMode(email?: string) {
  const neighbours = ['login', 'home', 'application', 'passenger/login', 'passenger/index'];
  const opened = await openScreen('mode', ModeScreen, { neighbours, Frame });
  if (email) await opened.signIn(email);
  opened.layOut();
  await screen.findByLabelText('Elegir modo pasajero');
  opened.layOut();
  return opened;
}

const press = (label: string) => fireEvent.press(screen.getByLabelText(label));

test('a signed-out user’s choice opens its sign-in and is remembered', async () => {
  const { leadsTo } = await openMode();
  expect(screen.queryByText('Volver a mi modalidad')).toBeNull();
  press('Siguiente modo');
  press('Elegir modo conductor');
  await leadsTo('/login');
  expect(await getPreferredMode()).toBe('driver');
});

test('a driver can’t switch to passenger mode until the workday is over', async () => {
  const { world } = service;
  const unit = world.units.get('unidad-mixta')!;
  startUnit(world, unit, unit.routeId!, { lat: 9.74, lng: -63.18 });
  await setPreferredMode('driver');
  const { path, leadsTo } = await openMode('mixta@example.com');

  press('Elegir modo pasajero');
  await screen.findByText(/Tu unidad sigue activa/);
  expect(path()).toBe('/mode');
  expect(await getPreferredMode()).toBe('driver');
  press('Ver modo conductor');
  expect(screen.queryByText(/Tu unidad sigue activa/)).toBeNull();

  stopUnit(world, unit);
  press('Modo anterior');
  press('Elegir modo pasajero');
  await leadsTo('/passenger');
  expect(await getPreferredMode()).toBe('passenger');
});

test('returning to the previous mode is never blocked, not even for a driver at work', async () => {
  const unit = service.world.units.get('unidad-mixta')!;
  startUnit(service.world, unit, unit.routeId!, { lat: 9.74, lng: -63.18 });
  await setPreferredMode('passenger');
  const { leadsTo } = await openMode('mixta@example.com');
  fireEvent.press(await screen.findByText('Volver a mi modalidad'));
  await leadsTo('/passenger');
});

test('an old driver-only account is refused without asking the service', async () => {
  await openMode('conductor@example.com');
  const before = service.faults.calls('/driver/me');
  press('Elegir modo pasajero');
  await screen.findByText(/Esta cuenta antigua solo tiene modalidad conductor/);
  expect(service.faults.calls('/driver/me')).toBe(before);
});

describe('the splash', () => {
  const artwork = (name: string) => screen.getByLabelText(name, { includeHiddenElements: true });
  const pause = (ms: number) => act(() => new Promise((resolve) => void setTimeout(resolve, ms)));

  test('lifts once both pictures have loaded or failed, and covers the next visit again', async () => {
    const warn = jest.spyOn(console, 'warn').mockReturnValue();
    const { leadsTo } = await openMode();
    fireEvent(artwork('Pasajero Kelto'), 'load');
    fireEvent(artwork('Conductor Kelto'), 'error', { nativeEvent: { error: 'Sin memoria' } });
    await pause(100);
    expect(entry.reportReady).not.toHaveBeenCalled();

    fireEvent(artwork('Conductor Kelto'), 'error', { nativeEvent: {} });
    await pause(100);
    expect(entry.reportReady).toHaveBeenLastCalledWith(true);
    expect(warn.mock.calls).toEqual([
      ['[KELTO SELECTOR V9] driver fuente 1: Sin memoria'],
      ['[KELTO SELECTOR V9] driver fuente 2: Error de carga'],
    ]);
    warn.mockRestore();

    press('Elegir modo pasajero');
    await leadsTo('/passenger/login');
    expect(entry.reportReady).toHaveBeenLastCalledWith(false);
  });

  test('doesn’t wait long for a picture that neither loads nor fails', async () => {
    await openMode();
    fireEvent(artwork('Pasajero Kelto'), 'load');
    await pause(1000);
    expect(entry.reportReady).not.toHaveBeenCalled();
    await pause(400);
    expect(entry.reportReady).toHaveBeenLastCalledWith(true);
  });
});
