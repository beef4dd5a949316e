import type { Server, Socket } from 'socket.io';

import { findTrayecto } from '../town/trayectos';
import type { World } from '../world';
import { sightOf, unitsInSight } from './sight';
import type { Sighting } from './sight';
import { movingFields, trackedUnit, writeTrackedUnit } from './trackedUnit';

const ALL = 'tracking:all';
const roomOf = (routeId: string) => `tracking:${routeId}`;

const TICK_MS = 250;
/** Each unit's place is told every five seconds, those of some units in every tick. */
const TURNS = 20;

/** All who begin to follow a route within this time get one snapshot, which is written once. */
const GATHER_MS = 250;

interface Told {
  routeId: string;
  /** What screens know of it beside its movement. */
  about: string;
}

/** Vehicles on the map for everybody who follows a route; costs nothing while nobody does. */
export function publicChannel(io: Server, world: World): void {
  const followers = new Set<Socket>();
  const told = new Map<string, Told>();
  let stop: (() => void) | null = null;
  let turn = 0;
  /** Who waits for a snapshot, by the route that they want to follow; all routes without one. */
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
   * A full town's snapshot takes milliseconds to write. If each screen got one of its own, a few people who ask
   * again and again would keep everybody else waiting.
   */
  function welcome(): void {
    welcoming = undefined;
    welcomedAt = performance.now();
    for (const [routeId, sockets] of newcomers) {
      // Without any address the message would go to everybody.
      if (sockets.size === 0) continue;
      for (const socket of sockets) {
        void socket.join(routeId ? roomOf(routeId) : ALL);
        followers.add(socket);
      }
      stop ??= world.clock.every(TICK_MS, tick);
      const units = unitsInSight(world, routeId).map((sighting) => trackedUnit(world, sighting));
      // Only these screens know of them so far: the others are still to be told what is new.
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
