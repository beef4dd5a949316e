import type { DriverNotificationEvent } from '@/core/push/driverPush';
import { listenWebPush } from '@/core/push/webPush';

/**
 * Reports the driver's notifications in a browser: once when one arrives, and again when it is
 * opened.
 */
export const subscribeDriverNotifications = (
  listener: (event: DriverNotificationEvent) => void,
): (() => void) =>
  listenWebPush(({ targetMode, type, title, body, requestId, interaction }) => {
    if (targetMode !== 'driver') return;
    const now = Date.now();
    listener({
      id: `${now}-${type}`,
      title,
      body,
      receivedAt: new Date(now).toISOString(),
      data: { type, requestId },
      interaction: interaction === 'opened' ? 'opened' : 'received',
    });
  });
