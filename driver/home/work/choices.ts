import type { DriverUnit } from '@/domain/units';
import { trayectoDirectionChoices } from '@/driver/dispatch/trayectos/directions';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import { isAtWork } from '@/driver/dispatch/unitStatus';
import { type DriverProfile, unitsOf, usableUnits } from '@/driver/home/driverProfile';
import type { WorkZone } from '@/driver/journey/workZones';

import type { Direction } from './homeStore';

/** Decides with which unit, on which trayecto and in which direction the driver works. */

/**
 * `chosenId` is the driver's own choice, and `lastId` the unit that they chose or worked with
 * before. Both may be "".
 */
export type SelectUnit = (
  driver: DriverProfile | null,
  chosenId: string,
  lastId: string,
) => DriverUnit | null;

/**
 * The driver's own choice or, without one, a unit at work, even if another phone has started it.
 * Otherwise the unit that they chose or worked with last, as long as it may work.
 */
export function selectedUnit(
  driver: DriverProfile | null,
  chosenId: string,
  lastId = '',
): DriverUnit | null {
  const units = unitsOf(driver);
  const open = usableUnits(driver);
  return (
    units.find(({ id }) => id === chosenId) ??
    units.find(isAtWork) ??
    open.find(({ id }) => id === lastId) ??
    open[0] ??
    units[0] ??
    null
  );
}

/** The trayecto of a unit at work, or else the driver's choice, or else the one in the records. */
export function selectedTrayecto(
  trayectos: readonly Trayecto[],
  driver: DriverProfile | null,
  chosenId: string,
  unit: DriverUnit | null,
): Trayecto | null {
  const atWork = unitsOf(driver).find(isAtWork);
  const ids = [atWork?.route?.id, chosenId, unit?.route?.id, driver?.requestedRouteId];
  for (const id of ids) {
    const trayecto = id && trayectos.find((each) => each.id === String(id));
    if (trayecto) return trayecto;
  }
  return null;
}

export const isUsable = (zone: WorkZone | null | undefined): zone is WorkZone =>
  Boolean(zone?.remote) && zone?.enabled !== false;

/** The saved direction, if the selected trayecto can be driven that way. */
export function selectedDirection(
  zones: readonly WorkZone[],
  kept: Direction | null,
  trayecto: Trayecto | null,
): WorkZone | null {
  if (!kept) return null;
  const zone =
    zones.find(({ id }) => id === kept.id) ??
    zones.find(({ code }) => kept.code && code === kept.code);
  if (!zone || !trayecto) return zone ?? null;
  const choices = trayectoDirectionChoices(trayecto, zones);
  return isUsable(zone) && choices.some((choice) => choice.zone?.id === zone.id) ? zone : null;
}

/** The directions in which a workday on this trayecto can start. */
export const openDirections = (trayecto: Trayecto | undefined, zones: readonly WorkZone[]) =>
  trayectoDirectionChoices(trayecto, zones).flatMap(({ zone, ...choice }) =>
    isUsable(zone) ? [{ ...choice, zone }] : [],
  );
