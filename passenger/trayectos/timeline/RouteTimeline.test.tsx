import { fireEvent, screen } from 'expo-router/testing-library';
import { useState } from 'react';

import { serviceNow } from '@/core/api/serviceTime';
import { openScreen } from '@/testing/openScreen';

import type { ShownUnit } from '../tracking/shownUnits';
import { RouteTimeline } from './RouteTimeline';

const HERE = { latitude: 9.75, longitude: -63.17 };
const north = (meters: number) => HERE.latitude + meters / 111_195;
const line = (...meters: number[]) =>
  JSON.stringify(meters.map((each) => [north(each), HERE.longitude]));

const unit = (code: string, meters: number, direction: string) =>
  ({
    id: code,
    code,
    driverName: 'Ana',
    lat: north(meters),
    lng: HERE.longitude,
    lastSeenAt: new Date(serviceNow()).toISOString(),
    direction,
    seatsAvailable: 2,
    speed: 10,
    quickPath: [
      { id: direction, polyline: direction === 'IDA' ? line(-3000, 3000) : line(3000, -3000) },
    ],
  }) as unknown as ShownUnit;

function Panel({ units, locationReady }: { units: ShownUnit[]; locationReady: boolean }) {
  const [chosen, setChosen] = useState('');
  return (
    <RouteTimeline
      origin={HERE}
      units={units}
      locationReady={locationReady}
      selectedId={chosen}
      onSelect={setChosen}
      onClear={() => setChosen('')}
      onLocate={() => undefined}
    />
  );
}
const open = async (units: ShownUnit[], locationReady = true) =>
  (
    await openScreen('passenger/timeline', () => (
      <Panel units={units} locationReady={locationReady} />
    ))
  ).layOut();
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));

test('the timeline shows the vehicles of one direction, and a tap shows their figures', async () => {
  await open([unit('U-1', -600, 'IDA'), unit('U-2', 600, 'IDA'), unit('U-3', 0, 'VUELTA')]);
  screen.getByText('Ida · Sentido actual');
  screen.getByRole('button', { name: /^U-2, Ana, 0,6 km después .*, 2 puestos$/ });
  press(/^U-1/);
  expect(screen.getByText('Se acerca · 2 libres', { includeHiddenElements: true })).toBeTruthy();
  press(/^U-1/);
  expect(screen.queryByText('Se acerca · 2 libres', { includeHiddenElements: true })).toBeNull();

  press('Cambiar sentido del trayecto');
  screen.getByText('Regreso · Sentido actual');
  screen.getByRole('button', { name: /^U-3, Ana, 0,00 km/ });
  expect(screen.queryByRole('button', { name: /^U-1/ })).toBeNull();
});

test.each([
  [true, [], 'Sin vehículos conectados en este momento.'],
  [
    true,
    [unit('U-1', 0, '')].map((each) => ({ ...each, quickPath: undefined })),
    'Sin posiciones recientes verificables sobre un sentido del trayecto.',
  ],
  [false, [], 'Activa tu ubicación para ver los vehículos en relación contigo.'],
])(
  'an empty timeline says why (position known: %s, case %#)',
  async (locationReady, units, hint) => {
    await open(units, locationReady);
    screen.getByText(hint);
  },
);
