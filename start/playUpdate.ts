import { API_URL, STORE_PACKAGE_ID } from '@/core/settings';
import { updateDismissedKey } from '@/core/storage/keys';
import { ageOf } from '@/core/tools/ageOf';
import { appInfo } from '@/device/app-info';
import { plainStore } from '@/device/plain-store';

/** Whether a newer build waits in the store, and how urgent it is. */

export interface AppUpdateInfo {
  ok: boolean;
  android: {
    packageName: string;
    latestBuild: number;
    minimumBuild: number;
    forceUpdate: boolean;
    message?: string;
  };
}

export interface UpdatePrompt {
  latestBuild: number;
  installedBuild: number;
  /** Whether the app can no longer be used without the update. */
  required: boolean;
  title: string;
  message: string;
}

const ANSWER_LIMIT_MS = 8_000;
const PUT_OFF_MS = 86_400_000;
const LONGEST_MESSAGE = 240;

export function installedAndroidBuild(): number | null {
  return validBuild(appInfo.buildNumber) || null;
}

/** Converts a value to a build number, or to 0 if it isn't one. */
export function validBuild(value: unknown): number {
  const build = Number(value);
  return Number.isSafeInteger(build) && build >= 0 ? build : 0;
}

/** What the service's answer means for the installed build; null when there is nothing to offer. */
export function promptFor(
  answer: Partial<AppUpdateInfo> | null,
  installedBuild: number,
): UpdatePrompt | null {
  const android = answer?.ok === true ? answer.android : undefined;
  if (android?.packageName !== STORE_PACKAGE_ID) return null;

  const latestBuild = validBuild(android.latestBuild);
  const minimumBuild = validBuild(android.minimumBuild);
  if (latestBuild <= installedBuild || minimumBuild > latestBuild) return null;

  const required = minimumBuild > installedBuild || android.forceUpdate === true;
  return {
    latestBuild,
    installedBuild,
    required,
    title: required ? 'Actualiza Kelto para continuar' : 'Nueva versión de Kelto',
    message: String(
      android.message ||
        'Hay una nueva versión de Kelto disponible en Google Play. Actualiza para tener las últimas mejoras.',
    )
      .trim()
      .slice(0, LONGEST_MESSAGE),
  };
}

/**
 * Asks the service once. Rejects without an answer: then there is no prompt until the next start.
 */
export async function checkForUpdate(cancel: AbortSignal): Promise<UpdatePrompt | null> {
  const installedBuild = installedAndroidBuild();
  if (!installedBuild) return null;

  const prompt = promptFor(await fetchUpdateInfo(cancel), installedBuild);
  if (!prompt || prompt.required) return prompt;
  return (await wasPutOff(prompt.latestBuild)) ? null : prompt;
}

export const putOffUpdate = (latestBuild: number) =>
  plainStore.setItem(updateDismissedKey(latestBuild), String(Date.now()));

async function wasPutOff(latestBuild: number): Promise<boolean> {
  const putOffAt = Number(await plainStore.getItem(updateDismissedKey(latestBuild)));
  return putOffAt > 0 && ageOf(putOffAt) < PUT_OFF_MS;
}

async function fetchUpdateInfo(cancel: AbortSignal): Promise<Partial<AppUpdateInfo> | null> {
  const abort = new AbortController();
  const stop = () => abort.abort();
  const timer = setTimeout(stop, ANSWER_LIMIT_MS);
  cancel.addEventListener('abort', stop);
  try {
    const response = await fetch(`${API_URL}/app-update`, {
      headers: { Accept: 'application/json', 'Cache-Control': 'no-cache' },
      signal: abort.signal,
    });
    return response.ok ? await response.json() : null;
  } finally {
    clearTimeout(timer);
    cancel.removeEventListener('abort', stop);
  }
}
