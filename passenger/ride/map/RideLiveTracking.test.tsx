import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import { useState } from 'react';

import { serviceNow } from '@/core/api/serviceTime';
import { mapControls } from '@/device/map/MemoryMap';
import { resetPhone } from '@/device/simulated/phone';
import type { TrackedUnit } from '@/domain/corridors';
import { openScreen } from '@/testing/openScreen';

import RideLiveTracking from './RideLiveTracking';

/**
 * A point on a road to the north, so many metres from its start. The passenger is picked up at 5 km
 * and gets off at 7 km.
 */
const at = (meters: number, east = 0) => ({
  latitude: 9.7 + meters / 111_195,
  longitude: -63.17 + east / 109_600,
});
const ROAD = JSON.stringify([at(0), at(10_000)]);
const seen = (secondsAgo: number) => new Date(serviceNow() - secondsAgo * 1000).toISOString();

const unit = (id: string, meters: number, secondsAgo = 1) => ({
  id,
  journeyId: `journey-${id}`,
  code: id.toUpperCase(),
  driverName: `Ana ${id}`,
  lat: at(meters).latitude,
  lng: at(meters).longitude,
  lastSeenAt: seen(secondsAgo),
  routeId: 'r1',
  routeColor: '#123456',
  quickPath: [{ id: 'a', polyline: ROAD }],
  seatsAvailable: 3,
});

const RIDE = {
  requestId: 'demo-request-1',
  simulationAuthorized: true,
  origin: at(5000, 30),
  pickup: at(5000),
  routeId: 'r1',
  mapHeight: 400,
};
type Props = Partial<Parameters<typeof RideLiveTracking>[0]>;
const around = (...units: object[]): Props => ({ simulation: { units: units as TrackedUnit[] } });

beforeEach(resetPhone);

async function open(first: Props) {
  let change: (props: Props) => void = () => {};
  function Screen() {
    const [props, setProps] = useState(first);
    change = setProps;
    return <RideLiveTracking {...RIDE} {...props} />;
  }
  const { layOut } = await openScreen('passenger/ride', Screen);
  layOut();
  await waitFor(() => expect(mapControls.region()).not.toBeNull());
  return (props: Props) => {
    act(() => change(props));
    layOut();
  };
}
const markers = () => mapControls.markers().map(({ title }) => title);
const latitude = () => mapControls.region()?.latitude;
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
const FAR = { ...at(20_000), latitudeDelta: 0.02, longitudeDelta: 0.02 };

const assigned = (meters: number, secondsAgo: number, journeyId = 'journey-u1') => ({
  ...unit('u1', meters, secondsAgo),
  journeyId,
  officialPolyline: ROAD,
});

test('a search shows every vehicle of the trayecto, and the map frames them', async () => {
  const change = await open(around(unit('u1', 4000), unit('u2', 6000)));
  screen.getByText('2 unidades en mapa');
  screen.getByText('Buscando KELTO compatible');
  expect(markers()).toEqual(['Tu ubicación', 'Tu recogida', 'Ana u1', 'Ana u2']);
  expect(mapControls.lines()).toMatchObject([{ strokeColor: '#123456' }]);
  expect(latitude()).toBeCloseTo(at(5000).latitude, 5);

  change({ ...around(unit('u1', 4000)), origin: at(5000, 10) });
  screen.getByText('1 unidad en mapa');
  expect(markers()).toEqual(['Tu ubicación', 'Ana u1']);

  // The ride starts at the meeting point, but the passenger is elsewhere, or nobody knows where.
  change({ ...around(), origin: at(5000), passengerPoint: at(5000, 40) });
  expect(markers()).toEqual(['Tu ubicación', 'Tu recogida']);
  change({ ...around(), origin: at(5000), passengerPoint: null });
  expect(markers()).toEqual(['Tu recogida']);

  change({ ...around(unit('u1', 4000)), simulationAuthorized: false });
  screen.getByText('Buscando vehículos…');
});

test('a search shows the requested direction, even before a vehicle runs there', async () => {
  const there = { ...unit('u1', 4000), targetZoneId: 'z1', toward: 'Tipuro' };
  const back = { ...unit('u2', 6000), targetZoneId: 'z2', toward: 'Centro' };
  const asked = { targetZoneId: 'z2', routeLabel: 'Centro → Tipuro' };
  const change = await open({ ...asked, ...around(there) });
  screen.getByText('Centro → Tipuro');
  change({ ...asked, ...around(there, back) });
  screen.getByText('Hacia Centro');
  screen.getByText('2 unidades en mapa');
});

test('a search for one vehicle says so while that vehicle goes the other way', async () => {
  const asked = { targetZoneId: 'z2', routeLabel: 'Centro → Tipuro', directedId: 'u1' };
  const runs = (targetZoneId: string, toward: string) => ({
    ...asked,
    ...around({ ...unit('u1', 4000), targetZoneId, toward }),
  });
  const change = await open(runs('z1', 'Centro'));
  screen.getByText('Centro → Tipuro');
  screen.getByText('Tu conductor va ahora en el otro sentido');
  change(runs('z2', 'Tipuro'));
  screen.getByText('Hacia Tipuro');
  screen.getByText('1 unidad en mapa');
});

test('the map moves when the requested vehicle appears, then stays where the passenger drags it', async () => {
  const asked = { directedId: 'u2', directedName: 'Luis' };
  const change = await open({ ...asked, ...around(unit('u1', 0)) });
  screen.getByText('Luis');
  screen.getByText('Pendiente de aceptación · Solo esta unidad · Sin ubicación reciente');
  const before = latitude();

  change({ ...asked, ...around(unit('u1', 0), unit('u2', 3000)) });
  expect(latitude()).not.toBe(before);
  expect(latitude()).toBeCloseTo(at(4000).latitude, 5);
  expect(markers()).toContain('KELTO solicitado · Ana u2');

  act(() => mapControls.drag(FAR));
  change({ ...asked, ...around(unit('u1', 0), unit('u2', 3100)) });
  expect(latitude()).toBe(FAR.latitude);
  press('Centrar recogida y vehículos');
  expect(latitude()).toBeCloseTo(at(4050).latitude, 5);
  press(/^U1, Ana u1, 5,0 km antes/);
  screen.getByText('En mapa: Ana u1 · 3 libres');
  expect(latitude()).toBeCloseTo(at(0).latitude, 5);
});

test('an older position never moves the vehicle back, but that of another journey counts at once', async () => {
  const change = await open({ assigned: assigned(4000, 5), ...around(unit('u2', 6000)) });
  const line = () => screen.getByRole('button', { name: /^Tu KELTO, U1/ }).props.accessibilityLabel;
  expect(line()).toMatch(/1,0 km antes/);
  expect(markers()).not.toContain('Ana u2');
  change({ assigned: assigned(3000, 9) });
  expect(line()).toMatch(/1,0 km antes/);
  change({ assigned: assigned(3000, 9, 'journey-2') });
  expect(line()).toMatch(/2,0 km antes/);
  // On its way back, the vehicle is beyond the pickup, but still to come.
  change({ assigned: assigned(6000, 0, 'journey-back'), etaMinutes: 3 });
  expect(line()).toMatch(/1,0 km antes del acceso, 3 min de llegada estimada/);
  change({ assigned: assigned(3000, 90, 'journey-3') });
  screen.getByText('Última ubicación conocida · sin actualización');
  screen.getByText('Sin GPS reciente');
});

test('aboard, the map follows the vehicle until it is dragged, and a flag marks a stop on the trayecto', async () => {
  const aboard = { aboard: true, stopPoint: at(7000, 100) };
  const change = await open({ ...aboard, assigned: assigned(5500, 1) });
  screen.getByText('Bandera naranja · Tu parada');
  expect(markers()).toEqual(['Tu parada', 'KELTO asignado · Ana u1']);
  expect(latitude()).toBeCloseTo(at(5500).latitude, 5);

  act(() => mapControls.drag(FAR));
  change({ ...aboard, stopPoint: at(7000, 150), assigned: assigned(6500, 0) });
  expect(latitude()).toBe(FAR.latitude);
  expect(screen.queryByText('Bandera naranja · Tu parada')).toBeNull();
  expect(markers()).toContain('Tu parada');
  press('Centrar recogida y vehículos');
  await waitFor(() => expect(latitude()).toBeCloseTo(at(6500).latitude, 5));
});
