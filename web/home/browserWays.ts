import { lazy } from 'react';

import type { DriverUnit } from '@/domain/units';
import { isAtWork } from '@/driver/dispatch/unitStatus';
import { gpsSignal } from '@/driver/home/dashboard/figures';
import { unitsOf } from '@/driver/home/driverProfile';
import type { HomeWays } from '@/driver/home/ways';
import type { HomeData } from '@/driver/home/work/useHomeData';

import { ApplicationCard } from './ApplicationCard';
import { BrowserDuties } from './BrowserDuties';
import { ConnectButton } from './ConnectButton';
import { selectUnit } from './selectUnit';

/**
 * In a browser, the whole workday takes place on the operation screen, and the home leads there.
 */
export const browserWays: HomeWays = {
  selectUnit,
  Duties: BrowserDuties,
  Connect: ConnectButton,
  TrayectoMap: lazy(() => import('@/web/maps/TrayectoMap')),
  Notice: ApplicationCard,
  operationParams: ({ unit, trayecto, direction }) =>
    unit
      ? { unitId: unit.id, trayectoId: trayecto?.id ?? '', zoneId: direction?.id ?? '' }
      : undefined,
  startsAtOperation: true,
  readGps,
  atWorkAlert: () => ({
    tone: 'info',
    title: 'Jornada activa',
    body: 'Abre el mapa web para verificar GPS y controlar tu jornada.',
    time: 'Consultar',
  }),
  listError: ({ zonesError, trayectosError }) => zonesError || trayectosError,
  dockWords: { paused: 'Abrir mapa para reanudar', ready: 'Preparar jornada en el mapa' },
  keepsTrayecto: 'Finaliza la jornada dentro del mapa de operación antes de cambiar de trayecto.',
  marksUnknown: true,
  leaving: {
    isRefused: mustStay,
    refusal: {
      title: 'Verifica tu jornada',
      message: 'Consulta tu estado y finaliza el recorrido antes de cerrar sesión.',
      tone: 'warning',
      icon: 'car-sport-outline',
    },
    question: {
      title: 'Cerrar sesión',
      message: '¿Deseas salir de KELTO en este navegador?',
      confirmText: 'Salir',
    },
    forgetsDevice: true,
  },
};

const FRESH_SECONDS = 20;

/**
 * Judges the GPS signal. A page sends the unit's position every few seconds, but not during a
 * break.
 */
export function readGps(unit: DriverUnit | null, now: number) {
  const known = gpsSignal(unit, now, FRESH_SECONDS);
  const signal = known === 'Activo' && unit?.status !== 'ACTIVE' ? 'Débil' : known;
  const text = { Activo: 'Reciente', Débil: 'Sin verificar', Revisar: 'Revisar' }[signal];
  return { signal, text };
}

/**
 * Whether the driver can't sign out, because a unit is at work or it isn't known whether one is.
 */
export function mustStay({
  driver,
  accountError,
  lacksDriverSide,
}: Pick<HomeData, 'driver' | 'accountError' | 'lacksDriverSide'>): boolean {
  if (lacksDriverSide) return false;
  return !driver || accountError !== '' || unitsOf(driver).some(isAtWork);
}
