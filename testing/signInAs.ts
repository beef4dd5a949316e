import { api } from '@/core/api/client';
import { persistSession } from '@/core/session/storedSession';

import { DEMO_PASSWORD } from './localService';

/** Signs in to a demo account, as if the app had been left like that. */
export async function signInAs(emailOrPhone: string): Promise<void> {
  const body = JSON.stringify({ emailOrPhone, password: DEMO_PASSWORD, role: 'DRIVER' });
  await persistSession(await api('/auth/login', { method: 'POST', body }, false));
}
