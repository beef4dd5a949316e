/**
 * The query keys of the answers that several screens read, write or invalidate. A key also reaches
 * every key that begins with it, so readers add their own details at the end:
 * `[...passengerKeys.home, lat, lng]`. An answer that only one screen reads has its key there.
 */
export const passengerKeys = {
  /** The live ride, or null. */
  activeRide: ['shared-ride', 'active'],
  /** The same ride for the tracking of the pickup, followed by the account. */
  pickupTracking: ['kelto', 'passenger-pickup-tracking'],
  /** Written by screens, and never read from the service. Followed by the user's id. */
  automaticSearch: ['kelto-automatic-search'],
  /** Followed by the user's id. */
  nextInterest: ['kelto-next-interest'],
  /** Followed by the user's id. */
  demoSession: ['kelto-demo-session'],
  notifications: ['notifications'],
  preferences: ['preferences'],
  profile: ['profile'],
  favorites: ['favorites'],
  favoriteDrivers: ['favorite-drivers'],
  /** Followed by the place. */
  home: ['home'],
  /** Followed by the route and the place. */
  tracking: ['tracking'],
  proximityAlerts: ['proximity-alerts'],
  accessWallet: ['access-wallet'],
  /** Followed by the filter. */
  transactions: ['transactions'],
  /** Followed by the user's id and the number of days. */
  personalActivity: ['personal-activity'],
  /** Followed by the user's id. */
  savedPlaces: ['saved-places'],
  completedTrips: ['completed-trips'],
  /** Followed by the user's id and the city. */
  scheduledRides: ['scheduled-rides'],
  reputation: ['client-reputation'],
  referrals: ['referrals'],
  supportTickets: ['support-tickets'],
  /** Followed by the ticket's id. */
  supportTicket: ['support-ticket'],
  /** The driver's record of an account that has both modes, followed by the user's id. */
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
