import type { Referrals } from '@/domain/passengers';

import { referralCode } from '../accounts/account';
import type { Account } from '../accounts/account';
import { iso } from '../clock';
import type { Api } from '../http/server';
import type { World } from '../world';
import { freeRidesOf, invitesOf } from './referrals';

export function referralCalls(api: Api, world: World): void {
  api.get('/client/referrals', async ({ account }) => referralRecord(world, account));
}

function referralRecord(world: World, account: Account): Referrals {
  const { earned, redeemed, available } = freeRidesOf(world, account);
  return {
    code: referralCode(account),
    availableFreeRides: available,
    earnedFreeRides: earned,
    redeemedFreeRides: redeemed,
    invites: invitesOf(world, account).map(({ id, name, createdAt, firstPaidTripAt }) => ({
      id,
      name,
      status: firstPaidTripAt ? 'QUALIFIED' : 'PENDING',
      registeredAt: iso(createdAt),
      ...(firstPaidTripAt && { qualifiedAt: iso(firstPaidTripAt) }),
    })),
  };
}
