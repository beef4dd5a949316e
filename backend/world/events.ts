import type { Account } from '../accounts/account';
import type { Ride } from './rides';
import type { Unit } from './units';

export type NoticeKind = 'DANGER' | 'WARNING' | 'SUCCESS' | 'INFO';

export type WorldEvent =
  | { type: 'ride-matched'; ride: Ride; unit: Unit }
  | { type: 'ride-changed'; ride: Ride }
  | { type: 'vehicle-near' | 'vehicle-arrived' | 'ride-completed'; ride: Ride }
  | { type: 'ride-cancelled'; ride: Ride; reason: string }
  | { type: 'unit-moved'; unit: Unit }
  | { type: 'password-changed'; account: Account }
  | { type: 'service-notice'; account: Account; kind: NoticeKind; title: string; message: string };
