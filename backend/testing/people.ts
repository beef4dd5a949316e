import { payOrder, renewFare } from '../orders/orders';
import type { Service } from '../service';

export interface Answer {
  status: number;
  /** The `data` of the answer, or the whole text if it isn't JSON. */
  // Each test knows what it asked for.
  // oxlint-disable-next-line typescript/no-explicit-any
  data: any;
  message?: string;
}

type Call = (method: string, path: string, body?: object) => Promise<Answer>;

export interface Person {
  call: Call;
  token: string;
  refreshToken: string;
}

/** Calls the service without signing in, or with any token. */
export const stranger =
  ({ apiUrl }: Service, token?: string): Call =>
  async (method, path, body) => {
    const response = await fetch(apiUrl + path, {
      method,
      headers: {
        'content-type': 'application/json',
        ...(token && { authorization: `Bearer ${token}` }),
      },
      body: body && JSON.stringify(body),
    });
    const text = await response.text();
    const isJson = response.headers.get('content-type')?.includes('json') && text;
    const parsed = isJson ? JSON.parse(text) : { data: text };
    return { status: response.status, data: parsed.data, message: parsed.message };
  };

/**
 * Signs in to an account by its e-mail address. For a demo account, the first part is enough:
 * "mixta".
 */
export async function signIn(
  service: Service,
  who: string,
  password = service.seeds.password,
): Promise<Person> {
  const emailOrPhone = who.includes('@') ? who : `${who}@example.com`;
  const body = { emailOrPhone, password, role: 'CLIENT' };
  const { status, data, message } = await stranger(service)('POST', '/auth/login', body);
  if (status !== 200) throw new Error(`${who} can't sign in: ${message}`);
  return { ...data, call: stranger(service, data.token) };
}

/**
 * Pays what the demo passenger owes for an earlier trip. Until then, the account can't be deleted.
 */
export function payLastTrip({ world }: Service): void {
  const owed = world
    .ridesOfPassenger('cuenta-pasajera')
    .filter((ride) => ride.status === 'COMPLETED' && ride.paymentStatus === 'PENDING');
  for (const ride of owed) payOrder(world, renewFare(world, ride));
}
