import type { FastifyPluginAsync } from 'fastify';
import { randomBytes } from 'node:crypto';
import type { AddressInfo } from 'node:net';
import { Server as SocketServer } from 'socket.io';

import { DAY_MS } from '@/domain/venezuelaTime';

import { Outbox } from './accounts/outbox';
import type { Mail } from './accounts/outbox';
import { hashPassword, isPassword } from './accounts/passwords';
import { Sessions } from './accounts/sessions';
import { announce } from './announcer';
import { appApi } from './calls';
import { Clock } from './clock';
import { devLevers } from './dev/levers';
import { resumeReviews } from './drivers/applications';
import { DocumentAddresses } from './drivers/documentAddresses';
import { resumeCharges } from './fares/fareCharges';
import { resumePayouts } from './finance/payouts';
import { Faults } from './http/faults';
import { hangUpOn, hangUpOnOtherUpgrades, hangUpOnQueues } from './http/hangUp';
import { listenAtHome } from './http/listenAtHome';
import { createServer } from './http/server';
import type { Api } from './http/server';
import { watchJourneys } from './journeys/watch';
import { serviceKeys } from './keys';
import { LegalDocuments } from './legal/documents';
import { publicLegalPages } from './legal/publicPages';
import { mapScript } from './maps/mapScript';
import { resumeOrders } from './orders/orders';
import { letPastRest } from './past/rest';
import { Pictures } from './pictures/pictures';
import { Browsers } from './push/browsers';
import { Messenger } from './push/messenger';
import { Notifications } from './push/notifications';
import { Phones } from './push/phones';
import { publicPost } from './push/publicPost';
import { hangUpOnFloods } from './realtime/floods';
import { missedBy } from './realtime/missed';
import { Realtime } from './realtime/realtime';
import { Invitees } from './referrals/invitees';
import { watchReservations } from './reservations/outcomes';
import { endOverdueRides } from './rides/overdueEnds';
import { resumeSearches } from './rides/rides';
import { reviewRoutes } from './rides/routeReview';
import { resumeStopChanges } from './rides/stopChange';
import { playPast } from './seeds/past';
import { DEMO_ACCOUNTS, seed } from './seeds/seeds';
import { DEFAULT_SETTINGS } from './settings';
import type { Settings } from './settings';
import { Simulation } from './sim/simulation';
import { Journal } from './store/journal';
import { openStore } from './store/postgres';
import type { Store } from './store/store';
import { resumeTickets } from './support/tickets';
import { townLife } from './town/townLife';
import { publicChannel } from './tracking/publicChannel';
import { watchUnits } from './tracking/watch';
import { resumePlaces } from './units/units';
import { noteSilences } from './units/workedTime';
import { World } from './world';

export interface ServiceOptions extends Partial<Settings> {
  clock?: Clock;
  /** Where the town is saved. Without a store or a database, every start begins with a new town. */
  store?: Store;
  /**
   * Called when another service has taken over the database. From then on, nothing that this
   * service does is saved.
   */
  onReplaced?: () => void;
  /** Called with each code that would be sent by e-mail. */
  onMail?: (mail: Mail) => void;
  /**
   * Pages that the service also serves, by host name. They get every path that the service doesn't
   * know.
   */
  sites?: FastifyPluginAsync;
}

export interface Service {
  /** The service's origin, to which sockets connect. */
  url: string;
  /** The address that all calls begin with. */
  apiUrl: string;
  clock: Clock;
  faults: Faults;
  /** The codes that would have been sent by e-mail. */
  outbox: Mail[];
  /**
   * The town's data. Change it with the functions in the topics' folders, which also raise the
   * events.
   */
  world: World;
  /** Every call that the service answers: "POST /driver/units/:unitId/start". */
  calls: readonly string[];
  /** The schema of each call's body. */
  bodies: ReadonlyMap<string, unknown>;
  /** The demo accounts, and their password. */
  seeds: { password: string; accounts: typeof DEMO_ACCOUNTS };
  /** Resets the town to its demo accounts. Phones stay signed in to accounts that still exist. */
  reset: () => void;
  stop: () => Promise<void>;
}

/**
 * The longest message that a socket may send, in bytes. The longest that the app sends are tokens,
 * with about 230. What a connection sends when it asks for its channel stays in memory while it is
 * open, and takes up to twenty times as much room there.
 */
const LONGEST_MESSAGE = 1024;

/**
 * How many live connections may be open at once: more than a full town needs, and few enough for the
 * memory of a small machine. Others have to try again, and their screens still load.
 */
const MOST_CONNECTIONS = 50_000;

/**
 * How many new connections may wait to be accepted. A proxy may open one for each call of a full
 * town. If there is no room, the next attempt comes only after a second, and then after longer and
 * longer pauses. The machine may set a lower limit.
 */
const BACKLOG = 8192;

/** Starts the whole service in this process. Port 0 takes any free port. */
export async function startService(options: ServiceOptions = {}): Promise<Service> {
  const { clock = new Clock(), sites, store: ownStore, onReplaced, onMail, ...chosen } = options;
  const settings: Settings = { ...DEFAULT_SETTINGS, ...chosen };
  const { publicOrigin, database } = settings;

  const journal = await Journal.open(
    ownStore ?? (database && (await openStore(database))),
    onReplaced,
  );
  const keys = serviceKeys(journal);
  const server = createServer(clock, publicOrigin);
  const hangUp = hangUpOn(server.server);
  const io = new SocketServer(server.server, {
    serveClient: false,
    cors: { origin: '*' },
    maxHttpBufferSize: LONGEST_MESSAGE,
    destroyUpgrade: false,
    // After a connection was closed, the calls that had already arrived are still read.
    allowRequest: ({ socket }, answer) =>
      answer(null, !socket.destroyed && io.engine.clientsCount < MOST_CONNECTIONS),
  });
  hangUpOnQueues(server.server);
  hangUpOnOtherUpgrades(server.server, `${io.path()}/`);
  hangUpOnFloods(io);
  const world = new World(clock, journal, townLife(settings), settings.exchangeRate);
  const sessions = new Sessions({
    clock,
    secret: settings.jwtSecret ?? keys.current().secret,
    accessTokenSeconds: settings.accessTokenSeconds,
    journal,
    isAtWork: ({ id, accountId }) =>
      world.unitsOfDriver(accountId).some(({ workday }) => workday?.sessionId === id),
    onGone(id) {
      world.presence.forget(id);
      world.operationScreens.delete(id);
    },
  });
  const invitees = new Invitees(journal, keys.current().secret);
  const legal = new LegalDocuments(journal);
  const pictures = new Pictures(journal);
  const notifications = new Notifications(clock, journal);
  const phones = new Phones({ io, sessions, journal });
  const browsers = new Browsers({
    sessions,
    clock,
    journal,
    keys: keys.current().webPush,
    post: settings.webPush ? publicPost : undefined,
    toDesk: (endpoint, payload) => io.of('/phones').to(endpoint).emit('notification', payload),
  });
  const realtime = new Realtime({
    io,
    sessions,
    clock,
    presence: world.presence,
    missedBy: missedBy(world),
  });
  const faults = new Faults();
  const outbox = new Outbox(onMail);
  const parts = {
    clock,
    journal,
    world,
    sessions,
    legal,
    pictures,
    documentAddresses: new DocumentAddresses(world, keys.current().secret),
    notifications,
    phones,
    browsers,
    realtime,
    faults,
    outbox,
    timeSurcharge: settings.timeSurcharge,
  };
  const messenger = new Messenger(parts);
  world.onEvent((event) => announce(messenger, event));

  watchJourneys(world);
  watchUnits(world);
  reviewRoutes(world);
  endOverdueRides(world);
  watchReservations(world);
  publicChannel(io, world);
  invitees.follow(world.accounts);

  const password = settings.seedPassword ?? randomBytes(6).toString('hex');
  // A database server may contain a real town, where anybody could use demo accounts with a known
  // password.
  const hasDemoAccounts = !database?.url || settings.seedPassword !== undefined;
  const simulation = new Simulation(world);
  const reset = () => {
    for (const part of [world, invitees, legal, pictures, notifications, faults]) part.clear();
    outbox.clear();
    if (hasDemoAccounts) {
      seed({ world, legal, pictures, passwordHash: keys.current().seedPasswordHash });
      playPast(world);
    }
    simulation.begin();
    const isGone = ({ accountId }: { accountId: string }) => !world.accounts.get(accountId);
    sessions.end(...sessions.sessions.all().filter(isGone));
  };
  await openDemoAccounts();
  if (settings.isFresh || (hasDemoAccounts && world.accounts.size === 0)) reset();
  sessions.forgetOld();
  clock.every(DAY_MS, () => {
    sessions.forgetOld();
    world.presence.forgetOld();
  });
  resumePlaces(world);
  noteSilences(world);
  resumeSearches(world);
  resumeStopChanges(world);
  resumeOrders(world);
  resumePayouts(world);
  resumeCharges(world);
  resumeTickets(world);
  resumeReviews({ world, pictures });
  simulation.begin();
  letPastRest(world);

  /**
   * Gives the demo accounts the password of this start, except those whose owner has chosen another
   * one.
   */
  async function openDemoAccounts(): Promise<void> {
    const { seedPasswordHash: former } = keys.current();
    if (former && (await isPassword(password, former))) return;
    const passwordHash = await hashPassword(password);
    keys.update({ seedPasswordHash: passwordHash });
    const waiting = world.accounts.all().filter((account) => account.passwordHash === former);
    for (const account of waiting) world.accounts.update(account, { passwordHash });
  }

  const calls: string[] = [];
  const bodies = new Map<string, unknown>();
  await server.register(
    async (api: Api) => {
      api.addHook('onRoute', ({ method, url, schema }) => {
        for (const each of [method].flat()) {
          const call = `${each} ${url.replace('/api/v1', '')}`;
          calls.push(call);
          if (schema?.body) bodies.set(call, schema.body);
        }
      });
      await appApi(api, parts);
    },
    { prefix: '/api/v1' },
  );
  // Behind a proxy, every call seems to come from this machine, so the developer's calls don't
  // exist there.
  if (settings.devLevers && !publicOrigin) {
    await server.register(async (dev: Api) =>
      devLevers(dev, { ...parts, simulation, reset, deskKey: settings.deskKey }),
    );
  }
  publicLegalPages(server, legal);
  mapScript(server);
  if (sites) await server.register(sites);
  try {
    await server.listen({ port: settings.port, host: settings.host, backlog: BACKLOG });
    await listenAtHome(server.server, settings.host);
  } catch (error) {
    await journal.close();
    throw error;
  }

  const { port } = server.server.address() as AddressInfo;
  const url = `http://127.0.0.1:${port}`;
  return {
    url,
    apiUrl: `${url}/api/v1`,
    clock,
    faults,
    outbox: outbox.mails,
    world,
    calls,
    bodies,
    seeds: { password, accounts: DEMO_ACCOUNTS },
    reset,
    async stop() {
      clock.stop();
      hangUp();
      await io.close();
      await server.close();
      await journal.close();
    },
  };
}
