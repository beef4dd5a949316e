/**
 * The names of the answers that several screens read, write or make old. Naming one reaches every key
 * that begins with it, so a reader puts its own details behind: `[...passengerKeys.home, lat, lng]`.
 * An answer that a single screen reads has its key there.
 */
export const passengerKeys = {
  /** The live ride, or null. */
  activeRide: ['shared-ride', 'active'],
  /** The same ride for the tracking of the pickup, with the account behind. */
  pickupTracking: ['kelto', 'passenger-pickup-tracking'],
  /** Written by the screens alone, with the user's id behind. */
  automaticSearch: ['kelto-automatic-search'],
  /** With the user's id behind. */
  nextInterest: ['kelto-next-interest'],
  /** With the user's id behind. */
  demoSession: ['kelto-demo-session'],
  notifications: ['notifications'],
  preferences: ['preferences'],
  profile: ['profile'],
  favorites: ['favorites'],
  favoriteDrivers: ['favorite-drivers'],
  /** With the place behind. */
  home: ['home'],
  /** With route and place behind. */
  tracking: ['tracking'],
  proximityAlerts: ['proximity-alerts'],
  accessWallet: ['access-wallet'],
  /** With the filter behind. */
  transactions: ['transactions'],
  /** With the user's id and the days behind. */
  personalActivity: ['personal-activity'],
  /** With the user's id behind. */
  savedPlaces: ['saved-places'],
  completedTrips: ['completed-trips'],
  /** With the user's id and the city behind. */
  scheduledRides: ['scheduled-rides'],
  reputation: ['client-reputation'],
  referrals: ['referrals'],
  supportTickets: ['support-tickets'],
  /** With the ticket's id behind. */
  supportTicket: ['support-ticket'],
  /** The driver's record of an account with both sides, with the user's id behind. */
  avatarDriver: ['unified-avatar-driver'],
} as const;

export const driverKeys = {
  /** The signed-in driver's record, with the units. */
  me: ['me'],
  trayectos: ['trayectos'],
  activity: ['activity'],
  finance: ['finance'],
  reputation: ['reputation'],
  supportTickets: ['support-tickets'],
} as const;
