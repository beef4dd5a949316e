import { type ServiceOptions, startService } from '@/backend/service';

/** Starts the real local service, at the address that the app uses in this test process. */
export function startLocalService(options: ServiceOptions = {}) {
  const { port } = new URL(process.env.EXPO_PUBLIC_API_URL ?? '');
  return startService({ port: Number(port), seedPassword: DEMO_PASSWORD, ...options });
}

export const DEMO_PASSWORD = 'kelto-demo';
