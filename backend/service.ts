import type { FastifyPluginAsync } from 'fastify';
import { randomBytes } from 'node:crypto';
import type { AddressInfo } from 'node:net';
import { Server as SocketServer } from 'socket.io';

import type { Account } from './accounts/account';
import { Accounts } from './accounts/accounts';
import type { Mail } from './accounts/mailedCodes';
import { hashPassword } from './accounts/passwords';
import { Sessions } from './accounts/sessions';
import { announce } from './announcer';
import { appApi } from './calls';
import { Clock } from './clock';
import { devLevers } from './dev/levers';
import { addFirstUnit } from './drivers/applications';
import { Faults } from './http/faults';
import { createServer } from './http/server';
import type { Api } from './http/server';
import { LegalDocuments } from './legal/documents';
import { publicLegalPages } from './legal/publicPages';
import { Pictures } from './pictures/pictures';
import { Browsers } from './push/browsers';
import { Notifications } from './push/notifications';
import { Phones } from './push/phones';
import { publicPost } from './push/publicPost';
import { missedBy } from './realtime/missed';
import { Realtime } from './realtime/realtime';
import { DEMO_ACCOUNTS, seed } from './seeds/seeds';
import { DEFAULT_SETTINGS } from './settings';
import type { Settings } from './settings';
import { readState, stateWriter } from './state';
import { World } from './world/world';

export interface ServiceOptions extends Partial<Settings> {
  clock?: Clock;
  /** Pages that the service also serves, by host name. They get every path that is not its own. */
  sites?: FastifyPluginAsync;
}

export interface Service {
  /** Origin: sockets connect here. */
  url: string;
  /** Base of every call. */
  apiUrl: string;
  clock: Clock;
  faults: Faults;
  /** Codes that would have gone out by e-mail. */
  outbox: Mail[];
  /** The model. Change it through the functions beside it (`world/`), so that everybody hears of it. */
  world: World;
  /** Who can sign in at the beginning. */
  seeds: { password: string; accounts: typeof DEMO_ACCOUNTS };
  /** Back to the seeds. Phones stay signed in to accounts that are still there. */
  reset: () => void;
  stop: () => Promise<void>;
}

/** Starts the whole service in this process. Port 0 takes any free one. */
export async function startService(options: ServiceOptions = {}): Promise<Service> {
  const { clock = new Clock(), sites, ...chosen } = options;
  const settings: Settings = { ...DEFAULT_SETTINGS, ...chosen };
  const { publicOrigin, stateFile } = settings;

  const kept = readState(stateFile);
  const writeState = stateWriter(stateFile, () => ({
    ...kept,
    accounts: world.accounts.all().filter(({ id }) => !demoIds.has(id)),
    sessions: sessions.all(),
    phones: phones.all(),
  }));
  // Another service may still run on this port: its state is not ours to write.
  let isRunning = false;
  const save = () => {
    if (isRunning) writeState();
  };

  const server = createServer(publicOrigin);
  const io = new SocketServer(server.server, { serveClient: false, cors: { origin: '*' } });
  const world = new World(clock, new Accounts(save));
  const sessions = new Sessions({
    clock,
    secret: settings.jwtSecret ?? kept.secret,
    accessTokenSeconds: settings.accessTokenSeconds,
    changed: save,
  });
  const legal = new LegalDocuments();
  const pictures = new Pictures();
  const notifications = new Notifications(clock);
  const phones = new Phones({ io, sessions, changed: save });
  const browsers = new Browsers({
    clock,
    keys: kept.webPushKeys,
    post: settings.webPush ? publicPost : undefined,
  });
  const realtime = new Realtime({ io, sessions, clock, missedBy: missedBy(world) });
  const faults = new Faults();
  const outbox: Mail[] = [];
  const parts = {
    clock,
    world,
    sessions,
    legal,
    pictures,
    notifications,
    phones,
    browsers,
    realtime,
    faults,
    outbox,
  };
  world.onEvent((event) => announce(event, parts));

  const password = settings.seedPassword ?? randomBytes(6).toString('hex');
  const passwordHash = await hashPassword(password);
  const reset = () => {
    for (const part of [world, legal, pictures, notifications, faults]) part.clear();
    outbox.length = 0;
    seed({ world, legal, pictures, passwordHash });
    sessions.end(...sessions.all().filter(({ accountId }) => !world.accounts.get(accountId)));
  };
  reset();
  const demoIds = new Set(world.accounts.all().map(({ id }) => id));
  for (const account of kept.accounts.map(withoutPictures)) {
    world.accounts.add(account);
    if (account.driver) addFirstUnit(world, account);
  }
  sessions.restore(kept.sessions);
  phones.restore(kept.phones);

  await server.register((api: Api) => appApi(api, parts), { prefix: '/api/v1' });
  if (settings.devLevers) {
    await server.register(async (dev: Api) => devLevers(dev, { ...parts, publicOrigin, reset }));
  }
  publicLegalPages(server, legal);
  if (sites) await server.register(sites);
  await server.listen({ port: settings.port, host: settings.host });
  isRunning = true;
  save();

  const { port } = server.server.address() as AddressInfo;
  const isEveryAddress = settings.host === '0.0.0.0' || settings.host === '::';
  const url = `http://${isEveryAddress ? '127.0.0.1' : settings.host}:${port}`;
  return {
    url,
    apiUrl: `${url}/api/v1`,
    clock,
    faults,
    outbox,
    world,
    seeds: { password, accounts: DEMO_ACCOUNTS },
    reset,
    async stop() {
      clock.stop();
      // A call that was given up leaves its connection open, and the server would wait for it.
      server.server.closeAllConnections();
      await io.close();
      await server.close();
    },
  };
}

/** Uploads live as long as the process. */
const withoutPictures = (account: Account): Account => ({
  ...account,
  picture: null,
  driver: account.driver && { ...account.driver, picture: null },
});
