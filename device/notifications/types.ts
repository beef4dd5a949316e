/** The data that a notification carries besides its text. It decides where a tap leads. */
export type NotificationData = Record<string, unknown>;

export interface ReceivedNotification {
  /** Notifications with the same tag share one id. */
  id: string;
  /** In milliseconds, by the sender's clock. */
  sentAt: number;
  title: string | null;
  body: string | null;
  data: NotificationData;
}

/** Identifies a notification, however often the system reports it. */
export const notificationKey = ({ id, sentAt }: ReceivedNotification) => `${id} ${sentAt}`;

/** A notification that the user touched. */
export interface NotificationTap {
  notification: ReceivedNotification;
  /** True for a tap on the notification itself, false for one of its buttons. */
  isDefaultAction: boolean;
}

export interface ShownNotification {
  id: string;
  /** Contains the tag that the notification was sent with, if it has one. */
  tag: string;
}

export interface NotificationPermission {
  granted: boolean;
  canAskAgain: boolean;
  /** The system's own status: "granted", "denied" or "undetermined". */
  status: string;
}

export interface NotificationChannel {
  id: string;
  name: string;
  description?: string;
  importance: 'max' | 'high' | 'default' | 'low';
  /** Wait, vibrate, wait, vibrate ... in milliseconds; null for none. */
  vibrationPattern: number[] | null;
  /** Whether the system's default sound plays. */
  sound: boolean;
  lightColor?: string;
  showBadge: boolean;
  /** Whether the lock screen shows the text. */
  publicOnLockScreen: boolean;
}

export interface Notifications {
  permission(): Promise<NotificationPermission>;
  /** The app is paused while the system asks. Users who have refused for good aren't asked. */
  requestPermission(): Promise<NotificationPermission>;
  createChannel(channel: NotificationChannel): Promise<void>;
  /**
   * Also shows notifications that arrive while the app is open, with banner, list entry, sound and
   * badge.
   */
  presentInForeground(): void;
  /** The phone's own push token; `data` is empty when the system gives none. */
  devicePushToken(): Promise<{ type: string; data: string }>;
  /** The token by which the push relay reaches this phone. */
  relayPushToken(projectId: string): Promise<string>;
  /** Shows a notification at once, in one of the channels that the app has created. */
  showLocal(content: {
    title: string;
    body: string;
    data: NotificationData;
    channelId: string;
    /** Replaces the notification that is shown with the same tag, and makes a sound again. */
    tag?: string;
  }): Promise<void>;
  onReceived(listener: (notification: ReceivedNotification) => void): () => void;
  onTapped(listener: (tap: NotificationTap) => void): () => void;
  /**
   * The tap that started or woke the app, until it is cleared. When the system has ended the app
   * and starts it again from the list of recent ones, it hands the same tap over once more.
   */
  lastTap(): Promise<NotificationTap | null>;
  clearLastTap(): Promise<void>;
  /** The app's notifications that the phone shows, newest first. */
  shown(): Promise<ShownNotification[]>;
  removeShown(ids: string[]): Promise<void>;
  /** Removes all notifications of the app that the phone shows. */
  clearShown(): Promise<void>;
  /** The number on the app's icon, on phones that don't count by themselves. */
  setBadge(count: number): Promise<void>;
}
