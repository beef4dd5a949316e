/** The browser's standard JSON form of a subscription, as the service needs it to send. */
export type SubscriptionRecord = Record<string, unknown>;

export interface BrowserSubscription {
  endpoint: string;
  /** The key that the subscription was made with; null if the browser doesn't report it. */
  serverKey: Uint8Array | null;
  record(): SubscriptionRecord;
  unsubscribe(): Promise<void>;
}

/** The service worker of the whole page, through which pushes arrive. */
export interface PushWorker {
  isActive: boolean;
  subscription(): Promise<BrowserSubscription | null>;
  /** The browser asks for the permission here, so call this directly from the user's touch. */
  subscribe(serverKey: Uint8Array): Promise<BrowserSubscription>;
}

export interface WebPush {
  /**
   * Whether the page has a secure address, and the browser service workers, push and notifications.
   */
  isSupported(): boolean;
  permission(): 'undetermined' | 'granted' | 'denied';
  /** Installs the page's service worker, if web push is supported here. */
  installWorker(): Promise<void>;
  /** The installed worker; null when the page has none. */
  worker(): Promise<PushWorker | null>;
  /** Waits for an active worker, and for ever if none is installed. */
  readyWorker(): Promise<PushWorker>;
  /** Messages of the worker that controls this page, and of no other. */
  onWorkerMessage(listener: (message: unknown) => void): () => void;
  /** The page's own storage: it outlives a reload, and answers at once. */
  storage: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;
}
