import { autopilotKey } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';

/**
 * Whether this driver lets the service recommend groups of passengers on this phone, or picks single
 * requests by hand. On until the driver says otherwise.
 */

export async function getKeltoAutopilotEnabled(userId?: string): Promise<boolean> {
  const stored = await plainStore.getItem(autopilotKey(userId)).catch(() => null);
  return stored === null || stored === '1' || stored === 'true';
}

export async function setKeltoAutopilotEnabled(enabled: boolean, userId?: string): Promise<void> {
  await plainStore.setItem(autopilotKey(userId), enabled ? '1' : '0').catch(() => undefined);
}
