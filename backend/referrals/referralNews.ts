import type { ReferralEvent } from '../events';
import type { News } from '../push/news';

export const referralNews: News<ReferralEvent> = {
  'invite-qualified': (messenger, { owner, invited }) =>
    messenger.tellPassenger(owner.id, {
      type: 'REFERRAL_QUALIFIED',
      category: 'REFERRAL',
      title: 'Ganaste un viaje gratis',
      message: `${invited.name} hizo su primer viaje.`,
      actionPath: '/passenger/(tabs)/profile/referrals',
    }),
};
