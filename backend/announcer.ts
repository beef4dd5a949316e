import type { Account } from './accounts/account';
import type { Browsers } from './push/browsers';
import { pushData } from './push/notifications';
import type { Message, Notifications } from './push/notifications';
import type { Mode, Phones, Push } from './push/phones';
import type { Realtime } from './realtime/realtime';
import type { WorldEvent } from './world/events';
import { ridesAboard } from './world/rides';
import type { Ride } from './world/rides';
import type { Unit } from './world/units';
import type { World } from './world/world';

interface Channels {
  world: World;
  realtime: Realtime;
  notifications: Notifications;
  phones: Phones;
  browsers: Browsers;
}

/** Turns what happens in the town into what people hear about it, in the app and on their phones. */
export function announce(event: WorldEvent, channels: Channels): void {
  switch (event.type) {
    case 'ride-matched':
      return rideMatched(channels, event.ride, event.unit);
    case 'ride-changed':
      return rideChanged(channels, event.ride);
    case 'unit-moved':
      return unitMoved(channels, event.unit);
    case 'vehicle-near':
      return tellRider(channels, event.ride, {
        type: 'DRIVER_NEAR',
        title: 'Tu Kelto está cerca',
        message: 'Acércate al punto de encuentro.',
      });
    case 'vehicle-arrived':
      return tellRider(channels, event.ride, {
        type: 'DRIVER_ARRIVED',
        title: 'Tu Kelto llegó',
        message: `Te espera en ${event.ride.meetingPoint.label}.`,
      });
    case 'ride-completed':
      return tellRider(channels, event.ride, {
        type: 'RIDE_COMPLETED',
        title: 'Viaje completado',
        message: 'Cuéntanos cómo te fue.',
        actionPath: '/passenger/(tabs)/routes',
      });
    case 'ride-cancelled':
      return tellRider(channels, event.ride, {
        type: 'RIDE_CANCELLED',
        title: 'Tu viaje fue cancelado',
        message: event.reason,
      });
    case 'password-changed':
      return tellPassenger(channels, event.account, {
        type: 'SECURITY',
        category: 'SECURITY',
        title: 'Tu contraseña cambió',
        message: 'Si no fuiste tú, recupera tu cuenta ahora.',
        actionPath: '/passenger/(tabs)/profile/security',
      });
    case 'service-notice':
      return tellPassenger(channels, event.account, {
        type: event.kind,
        category: 'SERVICE_NOTICE',
        title: event.title,
        message: event.message,
      });
  }
}

function rideMatched(channels: Channels, ride: Ride, unit: Unit): void {
  const { world, realtime } = channels;
  const both = { unitId: unit.id, requestId: ride.id };
  realtime.send(ride.passengerId, 'kelto:ride:matched', { id: ride.id });
  realtime.send(unit.driverId, 'kelto:passenger:assigned', both);

  const driver = world.accounts.get(unit.driverId);
  tellRider(channels, ride, {
    type: 'RIDE_MATCHED',
    title: 'Tu Kelto va en camino',
    message: `${driver?.name ?? 'Tu conductor'} aceptó tu solicitud.`,
  });
  push(channels, unit.driverId, 'driver', {
    title: 'Pasajero asignado',
    body: ride.meetingPoint.label,
    data: { type: 'PASSENGER_ASSIGNED', targetMode: 'DRIVER', unitId: unit.id },
    channelId: 'kelto-conductores',
  });
}

function rideChanged({ world, realtime }: Channels, ride: Ride): void {
  realtime.send(ride.passengerId, 'kelto:ride:updated', { id: ride.id });
  const unit = ride.unitId && world.units.get(ride.unitId);
  if (!unit) return;
  realtime.send(unit.driverId, 'kelto:journey:updated', { unitId: unit.id, requestId: ride.id });
}

function unitMoved({ world, realtime }: Channels, unit: Unit): void {
  if (!unit.fix) return;
  const { lat, lng, heading, at } = unit.fix;
  const place = { id: unit.id, lat, lng, heading, lastSeenAt: new Date(at).toISOString() };
  for (const ride of ridesAboard(world, unit)) {
    realtime.send(ride.passengerId, 'kelto:driver:location', { requestId: ride.id, unit: place });
  }
}

function tellRider(channels: Channels, ride: Ride, message: Omit<Message, 'category'>): void {
  const passenger = channels.world.accounts.get(ride.passengerId);
  if (passenger) tellPassenger(channels, passenger, { ...message, category: 'SHARED_RIDE' });
}

function tellPassenger(channels: Channels, { id, preferences }: Account, message: Message): void {
  const row = channels.notifications.add(id, message);
  if (!preferences.alerts) return;
  push(channels, id, 'passenger', {
    title: row.title,
    body: row.message,
    data: pushData(row),
    channelId: preferences.quiet ? 'kelto-silencioso' : 'kelto-alertas',
  });
}

function push({ phones, browsers }: Channels, accountId: string, mode: Mode, message: Push): void {
  phones.push(accountId, mode, message);
  const { title, body, data } = message;
  void browsers.push(accountId, mode, { type: data.type, title, body });
}
