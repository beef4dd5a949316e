import type { Server, Socket } from 'socket.io';

import { findTrayecto } from '../town/trayectos';
import type { World } from '../world';
import { sightOf, unitsInSight } from './sight';
import type { Sighting } from './sight';
import { movingFields, trackedUnit, writeTrackedUnit } from './trackedUnit';

const ALL = 'tracking:all';
const roomOf = (routeId: string) => `tracking:${routeId}`;

const TICK_MS = 250;
/** Each unit's position is sent every five seconds, and each tick sends a part of them. */
const TURNS = 20;

/** All screens that begin to follow a route within this time get the same snapshot. */
const GATHER_MS = 250;

interface Told {
  routeId: string;
  /** What the screens know about the unit besides its movement. */
  about: string;
}

/**
 * Sends the vehicles on the map to all screens that follow a route. Does nothing while there are
 * none.
 */
export function publicChannel(io: Server, world: World): void {
  const followers = new Set<Socket>();
  const told = new Map<string, Told>();
  let stop: (() => void) | null = null;
  let turn = 0;
  /**
   * The screens that wait for a snapshot, by the route that they want to follow. Those without a
   * route follow all of them.
   */
  const newcomers = new Map<string | undefined, Set<Socket>>();
  let welcoming: ReturnType<typeof setTimeout> | undefined;
  let welcomedAt = -Infinity;

  io.on('connection', (socket) => {
    const follow = (routeId?: string) => {
      newcomers.set(routeId, (newcomers.get(routeId) ?? new Set()).add(socket));
      const wait = Math.max(0, welcomedAt + GATHER_MS - performance.now());
      welcoming ??= setTimeout(welcome, wait);
    };
    const leave = (room: string, routeId?: string) => {
      newcomers.get(routeId)?.delete(socket);
      void socket.leave(room);
      if (![...socket.rooms].some((each) => each.startsWith('tracking:'))) forget(socket);
    };
    const routeIn = (message: unknown) => {
      const { routeId } = Object(message) as { routeId?: unknown };
      return typeof routeId === 'string' ? findTrayecto(routeId)?.id : undefined;
    };

    socket.on('tracking:subscribe', (message: unknown) => {
      const routeId = routeIn(message);
      if (routeId) follow(routeId);
      else socket.emit('tracking:error', { message: 'No encontramos esa ruta.' });
    });
    socket.on('tracking:subscribe-all', () => follow());
    socket.on('tracking:unsubscribe', (message: unknown) => {
      const routeId = routeIn(message);
      if (routeId) leave(roomOf(routeId), routeId);
    });
    socket.on('tracking:unsubscribe-all', () => leave(ALL));
    socket.on('disconnect', () => {
      for (const sockets of newcomers.values()) sockets.delete(socket);
      forget(socket);
    });
  });

  /**
   * Sends the waiting screens their snapshot. For a full town, it takes milliseconds to write one.
   * If each screen got its own, a few people who ask again and again would keep everybody else
   * waiting.
   */
  function welcome(): void {
    welcoming = undefined;
    welcomedAt = performance.now();
    for (const [routeId, sockets] of newcomers) {
      // Without any recipient, the message would go to everybody.
      if (sockets.size === 0) continue;
      for (const socket of sockets) {
        void socket.join(routeId ? roomOf(routeId) : ALL);
        followers.add(socket);
      }
      stop ??= world.clock.every(TICK_MS, tick);
      const units = unitsInSight(world, routeId).map((sighting) => trackedUnit(world, sighting));
      // Only these screens know about new units so far. The empty `about` makes sure that the
      // others are still sent everything.
      for (const { id, routeId } of units) if (!told.has(id)) told.set(id, { routeId, about: '' });
      io.to([...sockets].map(({ id }) => id)).emit('tracking:snapshot', {
        units,
        updatedAt: world.clock.iso(),
      });
    }
    newcomers.clear();
  }

  function forget(socket: Socket): void {
    followers.delete(socket);
    if (followers.size > 0) return;
    stop?.();
    stop = null;
    told.clear();
  }

  function tick(): void {
    turn = (turn + 1) % TURNS;
    const seen = new Set<string>();
    for (const [index, unit] of world.units.all().entries()) {
      const sighting = sightOf(world, unit);
      if (sighting) seen.add(unit.id);
      if (sighting && index % TURNS === turn) tell(sighting);
    }
    for (const [id, last] of told) {
      if (seen.has(id)) continue;
      told.delete(id);
      tellGone(id, last);
    }
  }

  const tellGone = (id: string, { routeId }: Told) =>
    io.to([ALL, roomOf(routeId)]).emit('unit:removed', { id, updatedAt: world.clock.iso() });

  function tell(sighting: Sighting): void {
    const { id } = sighting.unit;
    const routeId = sighting.direction.trayecto.id;
    const about = writeTrackedUnit(world, sighting).lasting;
    const before = told.get(id);
    told.set(id, { routeId, about });
    if (before && before.routeId !== routeId) tellGone(id, before);
    const isKnown = before?.about === about;
    io.to([ALL, roomOf(routeId)]).emit('unit:location', {
      ...(isKnown ? { id, ...movingFields(sighting) } : trackedUnit(world, sighting)),
      serverSentAt: world.clock.iso(),
    });
  }
}
