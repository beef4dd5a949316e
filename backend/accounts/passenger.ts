import type { LegalDocuments } from '../legal/documents';
import { Refusal } from '../refusal';
import type { Account } from './account';

/** Old driver accounts have no passenger side. */
export function needPassenger({ passenger }: Account): void {
  if (!passenger) throw new Refusal(403, 'Tu cuenta no tiene la modalidad pasajero.');
}

/** Refuses accounts that can't request or reserve rides. */
export function mustBePassenger(legal: LegalDocuments, account: Account): void {
  needPassenger(account);
  legal.require(account.accepted, 'PASSENGER_TERMS');
}
