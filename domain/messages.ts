import type { Iso, Url } from './values';

/**
 * The kinds of messages to passengers. `core/push/pushTargets.ts` has the screen that each opens,
 * unless the message names another one.
 */
export type PassengerMessageType =
  | 'RIDE_MATCHED'
  | 'DRIVER_NEAR'
  | 'DRIVER_ARRIVED'
  | 'RIDE_NEAR_DESTINATION'
  | 'RIDE_COMPLETED'
  | 'RIDE_CANCELLED'
  | 'RIDE_EXPIRED'
  | 'REFUND'
  | 'PAYMENT_CONFIRMED'
  | 'RECHARGE_PAID'
  | 'FARE_CHARGE'
  // These four are notices of the service.
  | 'DANGER'
  | 'WARNING'
  | 'SUCCESS'
  | 'INFO';

/** The kinds of messages to passengers that always name the screen that they open. */
export type AddressedMessageType =
  | 'RIDE_SCHEDULED'
  | 'UNIT_APPROACHING'
  | 'SEARCH_EXPIRED'
  | 'PROXIMITY'
  | 'PROXIMITY_ENDED'
  | 'PAYMENT_NOT_FOUND'
  | 'REFERRAL_QUALIFIED'
  | 'SUPPORT_REPLY'
  | 'SECURITY';

/**
 * The kinds of messages to drivers. They open the operation screen if they name a unit, and
 * otherwise the home.
 */
export type DriverMessageType =
  | 'KELTO_CANDIDATE'
  | 'PASSENGER_ASSIGNED'
  | 'JOURNEY_UPDATED'
  | 'DEBT_LIMIT'
  | 'PAYMENT_NOT_FOUND'
  | 'SUPPORT_REPLY'
  | 'SECURITY'
  // The app itself shows the following ones.
  | 'KELTO_BUNDLE'
  | 'KELTO_AUTOPILOT_ASSIGNED'
  | 'KELTO_REPOSITION'
  | 'GPS_WEAK'
  | 'ROUTE_DEVIATION';

export type MessageType = PassengerMessageType | AddressedMessageType | DriverMessageType;

export interface Notification {
  id: string;
  title: string;
  message: string;
  body: string; // equal to `message`
  category: string;
  type: string;
  createdAt: Iso;
  readAt: Iso | null;
  actionPath?: string;
  data: PushData;
}

/** What a notification leads to. A push message carries the same data. */
export interface PushData {
  type: MessageType;
  targetMode: 'PASSENGER' | 'DRIVER';
  notificationCategory?: string;
  notificationId?: string;
  actionPath?: string; // for passengers: the address that a tap opens
  unitId?: string; // for drivers
  requestId?: string; // for drivers: the ride that it is about
  /**
   * The tag of the notification once more. The app needs it here for notifications that arrive while
   * it is open, because it shows them itself.
   */
  tag?: string;
}

const TAGS: Partial<Record<MessageType, string>> = {
  KELTO_CANDIDATE: 'kelto-solicitud',
  KELTO_BUNDLE: 'kelto-solicitud',
  GPS_WEAK: 'kelto-gps',
  ROUTE_DEVIATION: 'kelto-desvio',
};

/**
 * The tag for the types of notifications of which only the newest matters: it replaces older ones
 * with the same tag. Undefined for all other types. A phone shows 25 notifications of an app, and
 * makes no sound for further ones.
 */
export const noticeTag = (type?: MessageType): string | undefined => type && TAGS[type];

/**
 * How the tag of a driver's message begins if no screen shows that message: drivers have no
 * notification centre. The open app keeps these, and removes all others. It can only tell them by
 * their tag, because a notification that the system has shown by itself has lost its data.
 */
export const driverMessageTag = (accountId: string) => `kelto-conductor.${accountId}.`;

/**
 * The tag of the messages that tell a driver about a reservation that they have accepted or may
 * accept. A newer message about the same reservation replaces the older one, so that a phone never
 * says "pick up your passenger" after the passenger has cancelled. Without a reservation, it is the
 * beginning for all reservations of the driver.
 */
export const promiseTag = (driverId: string, reservationId?: string) =>
  `${driverMessageTag(driverId)}reserva.${reservationId ? `${reservationId}.` : ''}`;

/**
 * How the tag of a message about a passenger's reservation begins. The home doesn't show
 * reservations, so the open app keeps the message while the passenger has something to do. A newer
 * message about the same reservation replaces it. Without a reservation, it is the beginning for all
 * reservations of the account.
 */
export const reservationTag = (accountId: string, reservationId?: string) =>
  `kelto-reserva.${accountId}.${reservationId ? `${reservationId}.` : ''}`;

/** The subject of the support case that a call for help during a ride opens. */
export const EMERGENCY_SUBJECT = 'Emergencia durante el viaje';

export const SUPPORT_TOPICS = ['RECHARGES', 'PAYMENTS', 'ROUTES', 'ACCOUNT', 'OTHER'] as const;

export interface SupportTicket {
  id: string;
  code: string;
  subject: string;
  category: (typeof SUPPORT_TOPICS)[number];
  categoryLabel: string;
  status: 'OPEN' | 'IN_PROGRESS' | 'WAITING_CLIENT' | 'RESOLVED' | 'CLOSED';
  statusLabel: string;
  unreadCount: number;
  createdAt: Iso;
  lastMessageAt: Iso;
  lastMessage: { body: string };
  messages?: {
    id: string;
    senderRole: 'ADMIN' | 'CLIENT' | 'DRIVER';
    body: string;
    createdAt: Iso;
  }[]; // only in answers about one ticket; oldest first; ADMIN is Kelto's staff
}

/** Whether Kelto has nothing more to do for this case. It opens again when its owner writes. */
export const isFinished = ({ status }: Partial<Pick<SupportTicket, 'status'>>): boolean =>
  status === 'RESOLVED' || status === 'CLOSED';

export interface HomeBanner {
  id: string;
  title: string;
  subtitle: string;
  ctaText: string;
  ctaUrl: string;
  imageUrl: Url;
}

/** Which alerts Kelto also sends to the account by WhatsApp. */
export interface WhatsAppLink {
  linked: boolean;
  rideAlerts: boolean;
  driverAlerts: boolean;
}
