import type { Account } from '../accounts/account';
import type { Pictures } from '../pictures/pictures';
import { notNow } from '../refusal';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Application, SentStatus, Vehicle } from './driver';

export interface Decision {
  status: SentStatus;
  reviewComment?: string;
  changesRequested?: string[];
}

/** An approval gives the account its driver side and its first unit in one step. */
export function decideApplication(
  { world, pictures }: { world: World; pictures: Pictures },
  account: Account,
  { status, reviewComment = '', changesRequested = [] }: Decision,
): void {
  const { accounts, clock } = world;
  const { application } = account;
  if (!application) throw notNow('Esta cuenta todavía no envió su postulación.');
  if (account.driver) throw notNow('Esta cuenta ya tiene habilitada la modalidad conductor.');

  const decided: Application = { ...application, status, reviewComment, changesRequested };
  if (status !== 'APPROVED') {
    accounts.update(account, { application: decided });
    return;
  }

  // The driver's photo has a life of its own: it stays when the passenger changes theirs.
  const photo = account.picture && pictures.get(account.picture);
  const picture = photo ? pictures.add(photo) : null;
  const driver = {
    ...application.personal,
    picture,
    requestedRouteId: null,
    updatedAt: clock.now(),
  };
  accounts.update(account, { application: decided, driver });
  const { id } = account;
  const code = `K-${201 + world.units.size}`;
  world.units.add(newUnit(`unidad-${id}`, id, code, application.vehicle));
}

export const newUnit = (id: string, driverId: string, code: string, vehicle: Vehicle): Unit => ({
  ...vehicle,
  id,
  code,
  driverId,
  type: vehicle.capacity <= 5 ? 'CARRO_PUESTO' : 'VAN',
  routeId: null,
  barred: null,
  workday: null,
});
