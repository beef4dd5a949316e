import { payOrder, renewFare } from '../orders/orders';
import type { Service } from '../service';

export interface Answer {
  status: number;
  /** The envelope's `data`; the text itself when it is no JSON. */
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

/** Calls the service as anybody could. */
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

/** Signs a demo account in: "mixta" or a whole address. */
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

/** Pays what the demo passenger owes for a former trip: before that nobody may leave. */
export function payLastTrip({ world }: Service): void {
  const owed = world
    .ridesOfPassenger('cuenta-pasajera')
    .filter((ride) => ride.status === 'COMPLETED' && ride.paymentStatus === 'PENDING');
  for (const ride of owed) payOrder(world, renewFare(world, ride));
}
