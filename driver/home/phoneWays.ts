/*
 * Supplies the phone's answers to the questions that the shared home screen leaves open: how a
 * unit is chosen and connected, which duties run meanwhile, and what the texts say. The home gets
 * them as one HomeWays object, so what is particular to phones stays out of the shared screen.
 */
import { lazy } from 'react';

import { trayectoLabel } from '@/driver/dispatch/trayectos/trayectos';

import { gpsSignal } from './dashboard/figures';
import { running } from './sections/tellRunning';
import { ConnectSlide } from './start/ConnectSlide';
import type { HomeWays } from './ways';
import { selectedUnit } from './work/choices';
import { useLastUnit } from './work/useLastUnit';
import { useMissingJourney } from './work/useMissingJourney';
import { usePhoneDuties } from './work/usePhoneDuties';

/** On phones, the workday starts on the home screen. It ends there or on the operation screen. */
export const phoneWays: HomeWays = {
  selectUnit: selectedUnit,
  // Draws nothing: it is a component so that its hooks can run with the home's current data. An
  // empty id tells a hook that there is no unit, and the two conditions differ: the last unit
  // needs an active workday, while the phone's duties need the driver to be online.
  Duties({ data, home }) {
    useLastUnit(home, data.user?.id, data.active && data.unit ? data.unit.id : '');
    usePhoneDuties(home, data.online && data.unit ? data.unit.id : '');
    useMissingJourney(data, home);
    return null;
  },
  Connect: ConnectSlide,
  TrayectoMap: lazy(() => import('@/driver/maps/TrayectoMap')),
  // Choices not made yet become empty strings, so each parameter is always present as text.
  operationParams: ({ unit, direction, trayecto }) => ({
    unitId: unit?.id ?? '',
    zoneName: direction?.name ?? '',
    trayectoId: trayecto?.id ?? '',
  }),
  startsAtOperation: false,
  // The signal serves both as the value and as the text to show.
  readGps(unit, now) {
    const signal = gpsSignal(unit, now);
    return { signal, text: signal };
  },
  atWorkAlert: (trayecto) => ({
    tone: 'success',
    title: 'Trayecto activo',
    body: `${trayectoLabel(trayecto)} · visible para pasajeros compatibles.`,
    time: 'En vivo',
  }),
  listError: ({ trayectosError }) => trayectosError,
  dockWords: { paused: 'Reanuda desde Inicio', ready: 'Ir al Inicio para conectar' },
  keepsTrayecto:
    'La jornada solo se inicia y se detiene desde el slide del Inicio. Desliza para desconectarte y luego elige otro trayecto.',
  marksUnknown: false,
  leaving: {
    // Leaving is refused for the whole active workday, not just while the driver is online.
    isRefused: ({ active }) => active,
    refusal: running('Finaliza el recorrido antes de cerrar sesión.'),
    forgetsDevice: false,
  },
};
