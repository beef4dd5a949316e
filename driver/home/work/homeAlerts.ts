/*
 * Turns the home's combined data into Spanish texts for the driver: the list of alerts and a
 * one-line summary. The two treat the same data differently. The list tests its conditions
 * independently, so several alerts can stand together, in the order in which they are written. The
 * summary stops at the first condition that holds, so its order of checks decides what the driver
 * reads. Neither loads anything itself; both work from the values that they are passed.
 */
import { plural } from '@/domain/plural';
import { type Trayecto, trayectoLabel } from '@/driver/dispatch/trayectos/trayectos';
import type { HomeAlert } from '@/driver/home/header/AlertsModal';
import { currentLiquidation, withdrawalLabel } from '@/driver/home/money/liquidations';
import { dateText, usdText } from '@/driver/kit/formats';

import type { HomeData } from './useHomeData';

/** The home's own alerts in the list behind the bell. */

/** The alert for a unit at work. */
export type AtWorkAlert = (
  trayecto: Trayecto | null,
) => Pick<HomeAlert, 'tone' | 'title' | 'body' | 'time'>;

/**
 * Both functions and `demandAlert` take this narrower type, so a caller can pass the whole
 * `HomeData` or just these fields. An alert that needs another field must add it here first.
 */
type Known = Pick<
  HomeData,
  | 'driver'
  | 'unit'
  | 'trayecto'
  | 'areTrayectosAwaited'
  | 'direction'
  | 'online'
  | 'paused'
  | 'finance'
  | 'accountError'
>;

/**
 * `hearsAlerts` must be exactly false to produce the push alert, because null means that
 * registration hasn't been tried yet. A driver who isn't approved but has a unit and no trayecto
 * gets both "approval" and "route", whereas the summary mentions only the approval.
 */
export function homeAlerts(
  data: Known,
  hearsAlerts: boolean | null,
  atWorkAlert: AtWorkAlert,
): HomeAlert[] {
  const { driver, unit, trayecto, areTrayectosAwaited, online, paused, finance } = data;
  // Stays null until the finance report has arrived, which leaves the liquidation alert out.
  const liquidation = finance && currentLiquidation(finance);
  // Conditions that don't hold leave false, null or undefined in their place, and the filter at
  // the end drops these.
  const alerts: (HomeAlert | false | null | undefined)[] = [
    driver && !driver.approved
      ? {
          id: 'approval',
          icon: 'time-outline',
          tone: 'warning',
          title: 'Perfil en revisión',
          body: 'Administración debe aprobar tu cuenta antes de activar la unidad.',
          time: 'Ahora',
        }
      : null,
    driver?.approved && !unit
      ? {
          id: 'unit',
          icon: 'bus-outline',
          tone: 'warning',
          title: 'Unidad pendiente',
          body: 'Aún no tienes una unidad asignada.',
          time: 'Ahora',
        }
      : null,
    unit && !trayecto && !areTrayectosAwaited
      ? {
          id: 'route',
          icon: 'map-outline',
          tone: 'warning',
          title: 'Trayecto pendiente',
          body: 'Selecciona el recorrido que vas a cubrir antes de conectarte.',
          time: 'Ahora',
        }
      : null,
    online && {
      id: 'online',
      icon: 'navigate-circle-outline',
      ...atWorkAlert(trayecto),
    },
    paused && {
      id: 'paused',
      icon: 'pause-circle-outline',
      tone: 'warning',
      title: 'Trayecto pausado',
      body: 'Tu trayecto dejó de mostrarse como activo para pasajeros.',
      time: 'Ahora',
    },
    hearsAlerts === false && {
      id: 'push',
      icon: 'notifications-off-outline',
      tone: 'warning',
      title: 'Alertas de pasajeros pendientes',
      body: 'Kelto debe registrar este teléfono para avisarte cuando la app esté minimizada.',
      time: 'Revisar',
    },
    liquidation && {
      id: `liquidation-${liquidation.id}`,
      icon: 'wallet-outline',
      tone: 'info',
      title: 'Liquidación en proceso',
      body: `${usdText(liquidation.amountUsd)} · ${withdrawalLabel(liquidation.status)} · lunes, miércoles y viernes`,
      time: dateText(liquidation.updatedAt || liquidation.createdAt),
    },
    demandAlert(data),
  ];
  return alerts.filter((alert): alert is HomeAlert => Boolean(alert));
}

/**
 * Returns one alert at most, and a shortage of vehicles goes before waiting requests. With
 * `vehiclesNeeded` 2 and `requestCount` 5, the driver reads that 2 vehicles are missing and the 5
 * requests aren't mentioned.
 */
function demandAlert({ direction, trayecto }: Known): HomeAlert | null {
  const missing = direction?.vehiclesNeeded ?? 0;
  if (direction && missing > 0) {
    return {
      id: 'demand',
      icon: 'flame-outline',
      tone: 'warning',
      title: `Faltan ${missing} vehículo${plural(missing)}`,
      body: `${direction.name}: ${direction.waitingSeats ?? 0} puestos esperando y ${direction.availableSeats ?? 0} puestos disponibles ahora.`,
      time: 'En vivo',
    };
  }
  const requests = direction?.requestCount ?? 0;
  if (!direction || requests <= 0) return null;
  // `||` rather than `??`, so that an empty direction name also falls back to the general words.
  const where = trayecto ? trayectoLabel(trayecto) : direction.name || 'tu trayecto';
  return {
    id: 'waiting',
    icon: 'people-outline',
    tone: 'info',
    title: 'Pasajeros compatibles con tu trayecto',
    body: `${requests} solicitud${plural(requests, 'es')} hacia ${where}. La recogida exacta aparecerá cuando Kelto te asigne un pasajero.`,
    time: 'En vivo',
  };
}

/** The summary above the alerts. */
export function operationalNotice(data: Known): string {
  const { accountError, driver, unit, trayecto, areTrayectosAwaited, online, paused } = data;
  // Comes first because a record from an earlier load can still be there after a failure, and the
  // checks below would present it as current.
  if (accountError) {
    return 'No pudimos actualizar los datos operativos. Reintenta en unos segundos.';
  }
  if (!driver) return 'Consultando tu cuenta de conductor.';
  if (!driver.approved) return 'Tu perfil está pendiente de aprobación.';
  if (!unit) return 'Aún no tienes una unidad asignada.';
  // Must precede the next check: while the first list is on its way there is no trayecto to find,
  // and the driver would be told to choose one too early.
  if (areTrayectosAwaited) return 'Consultando tu cuenta de conductor.';
  if (!trayecto) return 'Elige el trayecto que vas a cubrir.';
  if (online) return `Trayecto activo: ${trayectoLabel(trayecto)}.`;
  return paused ? 'Tu recorrido está pausado.' : `Trayecto listo: ${trayectoLabel(trayecto)}.`;
}
