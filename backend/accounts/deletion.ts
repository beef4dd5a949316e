import { endDemoRun } from '../demo/demoRuns';
import { pendingCharge, rejectCharge } from '../fares/fareCharges';
import { isComplete } from '../finance/payouts';
import { dollars } from '../ledger/money';
import type { Order } from '../orders/order';
import { forgetSender, isOpen, unpaidTransfers } from '../orders/orders';
import type { Pictures } from '../pictures/pictures';
import type { Browsers } from '../push/browsers';
import type { Notifications } from '../push/notifications';
import type { Phones } from '../push/phones';
import { notNow } from '../refusal';
import { cancelOpen } from '../reservations/booking';
import { releaseReservation, replaceChosen } from '../reservations/commitment';
import type { World } from '../world';
import { newAccount } from './account';
import type { Account } from './account';
import type { Sessions } from './sessions';

export interface DeletionParts {
  world: World;
  sessions: Sessions;
  pictures: Pictures;
  notifications: Notifications;
  phones: Phones;
  browsers: Browsers;
}

/**
 * Deletes a person's data. What others still need stays under the same id, without a name: rides,
 * payments, ratings and conversations.
 */
export function deleteAccount(parts: DeletionParts, account: Account): void {
  const { world, sessions, pictures, notifications, phones, browsers } = parts;
  const { id } = account;
  refuseWhileBusy(world, id);
  withdraw(world, account);
  forgetAsFavorite(world, id);
  for (const order of world.ordersOf(id)) forgetSender(world, order);

  const photos = [account.picture, account.driver?.picture ?? null];
  const documents = Object.values(account.application?.documents ?? {});
  for (const file of [...photos, ...documents]) pictures.remove(file);
  notifications.remove(id, () => true);
  phones.forgetAccount(id);
  browsers.forgetAccount(id);
  sessions.end(...sessions.of(id));

  const { createdAt, referredBy, firstPaidTripAt, firstPaidTripWith, isInvitationHeld } = account;
  world.accounts.update(account, {
    ...newAccount({
      id,
      createdAt,
      // The person who invited them keeps the free ride.
      referredBy,
      firstPaidTripAt,
      firstPaidTripWith,
      isInvitationHeld,
      name: 'Usuario eliminado',
      email: '',
      phone: '',
      city: '',
      passwordHash: '',
      isSimulated: true,
    }),
  });
}

/**
 * Why an account can't be deleted while it has an open order: first while its transfer is awaited,
 * then while it is in review.
 */
const OPEN_ORDERS: Record<Order['purpose'], [awaited: string, inReview: string]> = {
  RIDE: [
    'Paga tu último viaje antes de eliminar tu cuenta.',
    'El pago de tu último viaje está en revisión. Podrás eliminar tu cuenta cuando termine.',
  ],
  RECHARGE: [
    'Tienes una recarga abierta. Cancélala en Saldo, o espera a que se acredite, antes de eliminar tu cuenta.',
    'Tu recarga está en revisión. Podrás eliminar tu cuenta cuando termine.',
  ],
  DEBT: [
    'Tienes un pago abierto en Ganancias. Espera a que se acredite o venza antes de eliminar tu cuenta.',
    'Tu pago a Kelto está en revisión. Podrás eliminar tu cuenta cuando termine.',
  ],
};

function refuseWhileBusy(world: World, id: string): void {
  if (world.liveRidesOfPassenger(id).length > 0) {
    throw notNow('Termina o cancela tu viaje antes de eliminar tu cuenta.');
  }
  if (world.unitsOfDriver(id).some(({ workday }) => workday)) {
    throw notNow('Finaliza tu jornada antes de eliminar tu cuenta.');
  }
  const position = world.ledger.balance(`driver/${id}`);
  if (position < 0) {
    throw notNow(
      `Debes ${dollars(-position)} a Kelto. Págalos por Pago Móvil en Ganancias, en el modo conductor, antes de eliminar tu cuenta.`,
    );
  }
  // Otherwise, people could travel for free by deleting their account and registering again.
  if (unpaidTransfers(world, id) > 0) {
    throw notNow('Tienes viajes por pagar en Actividad. Págalos antes de eliminar tu cuenta.');
  }
  // An order that nobody pays expires by itself within half an hour. One in review waits for the
  // staff.
  const order = world.ordersOf(id).find(isOpen);
  if (order) throw notNow(OPEN_ORDERS[order.purpose][order.status === 'REVIEW' ? 1 : 0]);
  if (position > 0) {
    const isAwaited = isComplete(world.accounts.get(id)?.driver?.payout);
    const step = isAwaited ? 'Espera la liquidación de' : 'Completa tus datos de pago para recibir';
    throw notNow(`${step} tus ganancias antes de eliminar tu cuenta.`);
  }
}

/** Ends everything that is still open, so that nobody waits for a deleted person. */
function withdraw(world: World, { id }: Account): void {
  cancelOpen(world, world.reservationsOf(id));
  for (const reservation of world.openReservations()) {
    if (reservation.driverId === id) releaseReservation(world, reservation);
  }
  replaceChosen(world, id);
  const charge = pendingCharge(world, id);
  if (charge) rejectCharge(world, charge);
  world.interests.remove(id);
  for (const alert of world.alertsOf(id)) world.proximityAlerts.remove(alert.id);
  endDemoRun(world, id);
}

function forgetAsFavorite({ accounts, unitsOfDriver }: World, id: string): void {
  const units = new Set(unitsOfDriver(id).map((unit) => unit.id));
  for (const account of accounts.all()) {
    const { favoriteDrivers, favoriteUnits } = account;
    const isFavorite =
      favoriteDrivers.includes(id) || favoriteUnits.some((unit) => units.has(unit));
    if (!isFavorite) continue;
    accounts.update(account, {
      favoriteDrivers: favoriteDrivers.filter((driver) => driver !== id),
      favoriteUnits: favoriteUnits.filter((unit) => !units.has(unit)),
    });
  }
}
