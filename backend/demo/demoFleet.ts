import type { TrackedUnit } from '@/domain/corridors';
import type { Point } from '@/domain/geometry';

import { newAccount } from '../accounts/account';
import { newVehicle } from '../sim/driving';
import type { Vehicle } from '../sim/vehicle';
import { townPace } from '../town/townLife';
import { directionsOf } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import { unitsInSight } from '../tracking/sight';
import { trackedUnit } from '../tracking/trackedUnit';
import { NEW_UNIT } from '../units/unit';
import type { DemoRun, World } from '../world';

export const DEMO_SEATS = 4;
/**
 * Where the two vehicles of a direction start, as shares of the line's length. They are far apart,
 * so that nobody waits long for the next one.
 */
const STARTS = [0, 0.5];

/** The zones of a trial run have ids of their own, so that no real vehicle is headed for them. */
export const demoZoneId = ({ id }: Pick<TownDirection, 'id'>) => `demo:published:${id}`;

export const demoDirections = ({
  trayecto,
  direction: served,
}: Pick<DemoRun, 'trayecto' | 'direction'>): TownDirection[] =>
  directionsOf(trayecto.id).filter(({ direction }) => served === 'BOTH' || served === direction);

/** Adds two vehicles with their drivers. */
export const addVehicles = (town: World, direction: TownDirection): Vehicle[] =>
  STARTS.map((start, index) => {
    const number = (direction.direction === 'IDA' ? 1 : 3) + index;
    const code = `DEMO-0${number}`;
    const driver = town.accounts.add(
      newAccount({
        id: `demo-conductor-${number}`,
        name: `KELTO ${code.replace('-', ' ')}`,
        email: '',
        phone: '',
        passwordHash: '',
        isSimulated: true,
        createdAt: town.clock.now(),
      }),
    );
    const unit = town.units.add({
      ...NEW_UNIT,
      id: `demo-kelto-${number}`,
      code,
      type: 'CARRO_PUESTO',
      driverId: driver.id,
      routeId: direction.trayecto.id,
      make: 'Kelto',
      model: 'Demo',
      year: 2024,
      color: 'Blanco',
      plate: code,
      capacity: DEMO_SEATS,
      hasAirConditioning: true,
    });
    const along = start * direction.lengthMeters;
    const vehicle = newVehicle(town, unit, { direction, along, row: 0 });
    vehicle.journeyId = `demo-jornada-${number}`;
    town.vehicles.set(unit.id, vehicle);
    return vehicle;
  });

/** The vehicles of a run as passengers see them. */
export const demoUnits = (town: World, point?: Point): (TrackedUnit & { demoEtaSpeed: number })[] =>
  unitsInSight(town).map((sighting) => {
    const unit = trackedUnit(town, sighting, point);
    const targetZoneId = demoZoneId(sighting.direction);
    return {
      ...unit,
      targetZoneId,
      quickPath: [{ ...unit.quickPath[0], id: targetZoneId }],
      demoEtaSpeed: townPace(town.life),
    };
  });
