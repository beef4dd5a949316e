import { autopilotKey } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';

/**
 * Whether the service recommends groups of passengers to this driver on this phone. Otherwise the
 * driver picks single requests. On by default.
 */

export async function getKeltoAutopilotEnabled(userId?: string): Promise<boolean> {
  const stored = await plainStore.getItem(autopilotKey(userId)).catch(() => null);
  return stored === null || stored === '1' || stored === 'true';
}

export async function setKeltoAutopilotEnabled(enabled: boolean, userId?: string): Promise<void> {
  await plainStore.setItem(autopilotKey(userId), enabled ? '1' : '0').catch(() => undefined);
}
