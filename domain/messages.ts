import type { Iso, Url } from './values';

export interface Notification {
  id: string;
  title: string;
  message: string;
  body: string; // message and body are equal
  category: string;
  type: string;
  createdAt: Iso;
  readAt: Iso | null;
  actionPath?: string;
  data: PushData;
}

/** Also the data of a push. */
export interface PushData {
  type: string;
  targetMode: 'PASSENGER' | 'DRIVER';
  notificationCategory?: string;
  notificationId?: string;
  actionPath?: string; // passenger
  unitId?: string; // driver
  requestId?: string; // driver: whose request it tells of
}

const TAGS: Record<string, string> = {
  KELTO_CANDIDATE: 'kelto-solicitud',
  KELTO_BUNDLE: 'kelto-solicitud',
  GPS_WEAK: 'kelto-gps',
  ROUTE_DEVIATION: 'kelto-desvio',
};

/**
 * What a notice shares with all those whose place it takes, for the kinds of which only the newest counts.
 * A phone shows 25 notices of an app, and makes no sound for any further one.
 */
export const noticeTag = (type = ''): string | undefined => TAGS[type];

/** What a case is called that a call for help during a ride has opened. */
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
  }[]; // one ticket only; oldest first; ADMIN: staff
}

/** Kelto has nothing more to do. Writing opens the case again. */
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

/** Which alerts also go to the account's own chat with Kelto. */
export interface WhatsAppLink {
  linked: boolean;
  rideAlerts: boolean;
  driverAlerts: boolean;
}
