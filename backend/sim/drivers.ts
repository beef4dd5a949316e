import { newAccount } from '../accounts/account';
import { NEW_DRIVER } from '../drivers/driver';
import type { Vehicle as VehicleData } from '../drivers/driver';
import { DIRECTIONS } from '../town/trayectos';
import { NEW_UNIT } from '../units/unit';
import type { Unit } from '../units/unit';
import type { World } from '../world';

/**
 * The people of the simulated town. They have ordinary accounts and units, which are the same after
 * each restart, but nobody can sign in to them.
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

/** The item at this index, as if the list repeated endlessly. */
export const inTurn = <T>(list: readonly T[], index: number): T => list[index % list.length] as T;

const numberOf = (index: number) => String(index + 1).padStart(3, '0');
const initialOf = (index: number) => String.fromCharCode(65 + ((index * 7) % 20));

/** A simulated driver or passenger, always the same for the same number. */
export const townsperson = (kind: 'conductor' | 'vecino', index: number) => ({
  id: `cuenta-${kind}-${numberOf(index)}`,
  email: `${kind}-${numberOf(index)}@example.com`,
  name: `${inTurn(NAMES, kind === 'vecino' ? index + 7 : index)} ${initialOf(index)}.`,
  phone: `${kind === 'vecino' ? '0426' : '0424'}-5551${numberOf(index)}`,
  passwordHash: '',
  isSimulated: true,
});

/** The unit of a simulated driver. Both are created when the town first needs them. */
export function simulatedUnit(world: World, index: number): Unit {
  const number = numberOf(index);
  const id = `unidad-pueblo-${number}`;
  const known = world.units.get(id);
  if (known) return known;

  const person = {
    documentId: `V-9000${number}`,
    city: 'Maturín',
    address: 'Centro',
    emergencyPhone: '',
  };
  const now = world.clock.now();
  const driver = world.accounts.add(
    newAccount({
      ...townsperson('conductor', index),
      createdAt: now,
      driver: { ...NEW_DRIVER, ...person, updatedAt: now },
    }),
  );
  // A row has one vehicle for each direction. Each row and each trayecto gets vehicles of several
  // types.
  const row = Math.floor(index / DIRECTIONS.length);
  return world.units.add({
    ...NEW_UNIT,
    ...inTurn(MODELS, row + Math.floor((index % DIRECTIONS.length) / 2)),
    id,
    code: `M-${number}`,
    plate: `A${initialOf(index)}${number}MT`,
    driverId: driver.id,
    year: 2006 + (index % 14),
    color: inTurn(COLORS, index),
    hasAirConditioning: (row + index) % 2 === 0,
    routeId: inTurn(DIRECTIONS, index).trayecto.id,
  });
}
