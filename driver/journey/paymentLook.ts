import type { IconName } from '@/core/ui/Icon';
import { codeOf } from '@/domain/tripPayment';
import type { Tone } from '@/driver/kit/useTones';

import { type JourneyPayment, paid } from './passengers';

interface Look {
  word: string;
  icon: IconName;
  tone: Tone;
}

const PAID: Look = { word: 'Pagado', icon: 'checkmark-circle', tone: 'good' };
const HELD: Look = { word: 'Reservado', icon: 'shield-checkmark', tone: 'info' };
const OPEN: Look = { word: 'Pendiente', icon: 'time', tone: 'attention' };

/** Shows at a glance whether a passenger has paid. */
export function paymentLook(payment: JourneyPayment): Look {
  if (paid(payment)) return PAID;
  return codeOf(payment.paymentStatus) === 'HELD' ? HELD : OPEN;
}
