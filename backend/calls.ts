import { authCalls } from './accounts/authCalls';
import { favoriteCalls } from './accounts/favoriteCalls';
import { guard, PUBLIC } from './accounts/guard';
import type { Mail } from './accounts/mailedCodes';
import { profileCalls } from './accounts/profileCalls';
import { registrationCalls } from './accounts/registrationCalls';
import { reputationCalls } from './accounts/reputationCalls';
import { savedPlaceCalls } from './accounts/savedPlaceCalls';
import { securityCalls } from './accounts/securityCalls';
import type { Sessions } from './accounts/sessions';
import { activityCalls } from './activity/activityCalls';
import { appCalls } from './appCalls';
import type { Clock } from './clock';
import { driverCalls, driversOnly } from './drivers/driverCalls';
import { fareCalls } from './fares/fareCalls';
import { financeCalls } from './finance/financeCalls';
import { homeCalls } from './home/homeCalls';
import { injectFaults } from './http/faults';
import type { Faults } from './http/faults';
import { prepareApi, unknownPath } from './http/server';
import type { Api } from './http/server';
import { journeyCalls } from './journeys/journeyCalls';
import type { LegalDocuments } from './legal/documents';
import { legalCalls } from './legal/legalCalls';
import { mapCalls } from './maps/mapCalls';
import { driverPhotoCalls, pictureCalls } from './pictures/pictureCalls';
import type { Pictures } from './pictures/pictures';
import type { Browsers } from './push/browsers';
import { notificationCalls } from './push/notificationCalls';
import type { Notifications } from './push/notifications';
import type { Phones } from './push/phones';
import { driverPushTokenCalls, pushTokenCalls } from './push/pushTokenCalls';
import { webPushCalls } from './push/webPushCalls';
import { quoteCalls } from './quotes/quoteCalls';
import { Quotes } from './quotes/quotes';
import { referralCalls } from './referrals/referralCalls';
import { agendaCalls, reservationCalls } from './reservations/reservationCalls';
import { ridePaymentCalls } from './rides/paymentCalls';
import { rideCalls } from './rides/rideCalls';
import { tripCalls } from './rides/tripCalls';
import type { Settings } from './settings';
import { answerWhenSaved } from './store/answers';
import type { Journal } from './store/journal';
import { supportCalls } from './support/supportCalls';
import { followingCalls } from './tracking/followingCalls';
import { trackingCalls } from './tracking/trackingCalls';
import { unitCalls } from './units/unitCalls';
import { walletCalls } from './wallet/walletCalls';
import type { World } from './world';

export interface Parts {
  clock: Clock;
  world: World;
  sessions: Sessions;
  legal: LegalDocuments;
  pictures: Pictures;
  notifications: Notifications;
  phones: Phones;
  browsers: Browsers;
  faults: Faults;
  journal: Journal;
  outbox: Mail[];
  timeSurcharge: Settings['timeSurcharge'];
}

/** Every call of the app, below /api/v1. */
export async function appApi(api: Api, parts: Parts): Promise<void> {
  const { clock, world, sessions, legal, faults, notifications, phones, browsers } = parts;
  const { accounts } = world;
  const { pictures } = parts;

  await prepareApi(api);
  injectFaults(api, faults, clock);
  guard(api, { accounts, presence: world.presence, sessions });
  answerWhenSaved(api, parts.journal);

  appCalls(api);
  authCalls(api, { accounts, sessions });
  registrationCalls(api, parts);
  legalCalls(api, legal, accounts);
  mapCalls(api, world.life);
  pictureCalls(api, { accounts, pictures });
  webPushCalls(api, browsers);
  pushTokenCalls(api, phones);
  notificationCalls(api, notifications);
  profileCalls(api, accounts);
  securityCalls(api, { world, sessions });
  favoriteCalls(api, world);
  savedPlaceCalls(api, accounts);
  homeCalls(api, pictures);
  trackingCalls(api, world);
  followingCalls(api, world);
  const quotes = new Quotes(world, parts.timeSurcharge);
  quoteCalls(api, { world, legal, quotes });
  reservationCalls(api, { world, legal, quotes });
  rideCalls(api, world);
  ridePaymentCalls(api, world);
  walletCalls(api, world);
  referralCalls(api, world);
  reputationCalls(api, world);
  activityCalls(api, world);
  fareCalls(api, world);
  supportCalls(api, world, 'PASSENGER');
  tripCalls(api, world);

  await api.register(async (drivers: Api) => {
    driversOnly(drivers);
    driverCalls(drivers, world);
    driverPhotoCalls(drivers, { accounts, pictures });
    driverPushTokenCalls(drivers, phones);
    unitCalls(drivers, { world, legal });
    agendaCalls(drivers, { world, legal });
    journeyCalls(drivers, { world, legal });
    financeCalls(drivers, world);
    supportCalls(drivers, world, 'DRIVER');
  });
  api.all('/*', PUBLIC, unknownPath);
}
