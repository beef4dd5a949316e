import type { Referrals } from '@/domain/passengers';

import type { Account } from '../accounts/account';
import { iso } from '../clock';
import type { Api } from '../http/server';
import type { World } from '../world';
import { freeRidesOf, invitesOf, referralCode } from './referrals';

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
    invites: invitesOf(world, account).map(({ invited, qualifiedAt }) => ({
      id: invited.id,
      name: invited.name,
      status: qualifiedAt ? 'QUALIFIED' : 'PENDING',
      registeredAt: iso(invited.createdAt),
      ...(qualifiedAt && { qualifiedAt: iso(qualifiedAt) }),
    })),
  };
}
