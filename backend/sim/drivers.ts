import { newAccount } from '../accounts/account';
import type { Vehicle as VehicleData } from '../drivers/driver';
import { DIRECTIONS } from '../town/trayectos';
import type { Unit } from '../units/unit';
import type { World } from '../world';

/**
 * The drivers of the simulated town: ordinary accounts with ordinary units, the same after a restart.
 * Nobody can sign in to them.
 */

const NAMES =
  'Luis Carmen José Yelitza Pedro Rosa Jesús Milagros Ramón Ana Carlos Zuleima Miguel Elena Rafael Norma Ángel Dilia Víctor Belkis'.split(
    ' ',
  );
const COLORS = ['Blanco', 'Gris', 'Azul', 'Rojo', 'Verde', 'Beige', 'Negro'];

type Model = Pick<VehicleData, 'make' | 'model' | 'capacity'> & Pick<Unit, 'type'>;

const MODELS: Model[] = [
  { type: 'CARRO_PUESTO', make: 'Toyota', model: 'Corolla', capacity: 4 },
  { type: 'VAN', make: 'Ford', model: 'Econoline', capacity: 12 },
  { type: 'BUSETA', make: 'Encava', model: 'ENT-610', capacity: 24 },
];

/** One of a list, over and over. */
export const inTurn = <T>(list: readonly T[], index: number): T => list[index % list.length] as T;

export const simulatedUnitId = (index: number) => `unidad-${keyOf(index)}`;
const keyOf = (index: number) => `pueblo-${String(index + 1).padStart(3, '0')}`;

/** The unit of one simulated driver; both are made when the town needs them for the first time. */
export function simulatedUnit(world: World, index: number): Unit {
  const known = world.units.get(simulatedUnitId(index));
  if (known) return known;

  const key = keyOf(index);
  const number = String(index + 1).padStart(3, '0');
  const person = {
    documentId: `V-9000${number}`,
    city: 'Maturín',
    address: 'Centro',
    emergencyPhone: '',
  };
  const now = world.clock.now();
  const initial = String.fromCharCode(65 + ((index * 7) % 20));
  const driver = world.accounts.add(
    newAccount({
      id: `cuenta-${key}`,
      email: `${key}@example.com`,
      name: `${inTurn(NAMES, index)} ${initial}.`,
      phone: `0424-5551${number}`,
      passwordHash: '',
      createdAt: now,
      isSimulated: true,
      driver: { ...person, picture: null, requestedRouteId: null, updatedAt: now },
    }),
  );
  // Rows of one vehicle for each direction: kinds and air mix in every row and on every line.
  const row = Math.floor(index / DIRECTIONS.length);
  return world.units.add({
    ...inTurn(MODELS, row + Math.floor((index % DIRECTIONS.length) / 2)),
    id: simulatedUnitId(index),
    code: `M-${number}`,
    plate: `A${initial}${number}MT`,
    driverId: driver.id,
    year: 2006 + (index % 14),
    color: inTurn(COLORS, index),
    hasAirConditioning: (row + index) % 2 === 0,
    routeId: inTurn(DIRECTIONS, index).trayecto.id,
    barred: null,
    workday: null,
    pastDays: [],
  });
}
