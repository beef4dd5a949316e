import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { KeltoNavigationProvider } from '@/core/guidance/KeltoNavigationProvider';
import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { locationControls } from '@/device/location/index.simulated';
import { mapControls } from '@/device/map/MemoryMap';
import { navigationControls } from '@/device/navigation/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import type { Point } from '@/domain/geometry';
import type { NavigationPlan } from '@/domain/journeys';
import type { OperationStop } from '@/driver/journey/readJourney';

import { KeltoOperationMap, type KeltoOperationMapProps } from './KeltoOperationMap';

const at = (meters: number, aside = 0): Point => ({
  lat: 9.75 + aside / 111_195,
  lng: -63.18 + meters / 109_590,
});
const line = [at(0), at(1000)];
const place = ({ lat, lng }: Point) => ({ latitude: lat, longitude: lng });
const fixAt = (point: Point) => ({ ...place(point), accuracy: 5, speed: 0, capturedAt: 'now' });

const plan = (id: string, position = at(1000)): NavigationPlan => ({
  id,
  kind: 'CORRIDOR',
  position,
  stopId: `stop-${id}`,
  label: 'Plaza',
  expected: [at(0), position],
});
const stop = { id: 'stop-a', type: 'PICKUP', status: 'PENDING', label: 'Plaza', ...at(1000) };

const told: Record<'errors' | 'refusals' | 'arrivals' | 'pressed', string[]> = {
  errors: [],
  refusals: [],
  arrivals: [],
  pressed: [],
};
const usual: KeltoOperationMapProps = {
  location: fixAt(at(0)),
  corridorPoints: line.map(place),
  routeColor: '#B6F000',
  navigationPlan: plan('a'),
  stops: [stop as OperationStop],
  candidates: [],
  manualFull: false,
  stopNotices: [],
  onCandidatePress: (id) => void told.pressed.push(id),
  onNavigationArrival: (id) => void told.arrivals.push(id),
  onNavigationError: (text) => void told.errors.push(text),
  onNavigationReady: () => void told.errors.pop(),
  onWayRefused: (text) => void told.refusals.push(text),
};

beforeEach(async () => {
  resetPhone();
  Object.values(told).forEach((list) => list.splice(0));
  locationControls.setPermission('granted', 'denied');
  navigationControls.findLines((from, to) => [from, to]);
  await locationControls.moveTo(place(at(0)));
});

async function open(changes: Partial<KeltoOperationMapProps> = {}) {
  let props = { ...usual, ...changes };
  const page = () => (
    <KeltoDriverThemeProvider>
      <KeltoNavigationProvider>
        <KeltoOperationMap {...props} />
      </KeltoNavigationProvider>
    </KeltoDriverThemeProvider>
  );
  const app = render(page());
  await act(async () => undefined);
  return async (next: Partial<KeltoOperationMapProps>) => {
    props = { ...props, ...next };
    app.rerender(page());
    await act(async () => undefined);
  };
}

const drive = (point: Point) => act(() => locationControls.moveTo(place(point)));
const guidances = () => navigationControls.calls().filter((name) => name === 'startGuidance');
const guided = (count = 1) => waitFor(() => expect(guidances()).toHaveLength(count));
const SIDE_STREET = () => [at(0), at(500), at(500, 80), at(900, 80), at(1000)];

test('the driver is guided along the authorised line, and only real arrivals are reported', async () => {
  const show = await open();
  await screen.findByText('Plaza');
  await guided();
  act(() => navigationControls.instruct('Gira a la derecha por la avenida', 260));
  screen.getByText('260 m');
  screen.getByText('Gira a la derecha por la avenida');

  await show({ location: fixAt(at(900)) });
  act(() => navigationControls.arrive(at(1000)));
  expect(told.arrivals).toEqual([]);
  await show({ location: fixAt(at(960)) });
  act(() => navigationControls.arrive(at(1000)));
  expect(told.arrivals).toEqual(['stop-a']);
  expect(told).toMatchObject({ errors: [], refusals: [] });
});

test('a route off the authorised line is refused until a retry finds the line itself', async () => {
  navigationControls.findLines(SIDE_STREET);
  await open();
  await screen.findByText(/^Trayecto no verificado/);
  expect(guidances()).toEqual([]);
  expect(told).toMatchObject({
    errors: [],
    refusals: ['Google propone una vía distinta al recorrido autorizado.'],
  });

  navigationControls.findLines((from, to) => [from, to]);
  fireEvent.press(screen.getByRole('button', { name: 'Reintentar ruta' }));
  await guided();
  await screen.findByText('Plaza');
  expect(screen.queryByRole('button', { name: 'Reintentar ruta' })).not.toBeOnTheScreen();
});

test('a route that changes while driving is checked before guidance continues', async () => {
  await open();
  await screen.findByText('Plaza');
  await act(() => navigationControls.reroute());
  // The navigator announces no turn while the vehicle stands still.
  await screen.findByText('Plaza');
  act(() => navigationControls.instruct('Sigue recto', 500));
  screen.getByText('Sigue recto');

  navigationControls.findLines(SIDE_STREET);
  await act(() => navigationControls.reroute());
  await screen.findByText(/^Ruta distinta al trayecto/);
  act(() => navigationControls.instruct('Gira a la izquierda', 10));
  expect(screen.queryByText('Gira a la izquierda')).not.toBeOnTheScreen();
  expect(navigationControls.calls().slice(-2)).toEqual(['stopGuidance', 'clearDestinations']);
});

test('the navigator’s camera stops following once the driver explores the map', async () => {
  const show = await open();
  await guided();
  const shownAt = () => mapControls.camera()?.target.longitude ?? 0;
  await waitFor(() => expect(shownAt()).toBeCloseTo(at(0).lng, 5));
  await waitFor(() => expect(mapControls.camera()?.zoom).toBe(13));
  fireEvent.press(screen.getByRole('button', { name: 'Explorar mapa manualmente' }));
  await show({ location: fixAt(at(400)) });
  const vehicle = () => mapControls.markers().find(({ title }) => !title);
  await waitFor(() => expect(vehicle()?.coordinate.longitude).toBeCloseTo(at(400).lng, 5));
  expect(shownAt()).toBeCloseTo(at(0).lng, 5);
});

test('no route is checked before the phone knows its position', async () => {
  const show = await open({ location: null });
  await waitFor(() => expect(navigationControls.calls()).toContain('startUpdatingLocation'));
  await act(async () => undefined);
  expect(navigationControls.calls()).not.toContain('setDestination');
  await show({ location: fixAt(at(0)) });
  await guided();
  expect(told).toMatchObject({ errors: [], refusals: [] });
});

test('a new plan replaces one that is still being set up', async () => {
  const show = await open();
  await show({ navigationPlan: plan('b', at(600)) });
  await screen.findByText('Plaza');
  await show({ location: fixAt(at(590)) });
  act(() => navigationControls.arrive(at(600)));
  expect(told.arrivals).toEqual(['stop-b']);
  await show({ navigationPlan: null, stops: [] });
  await waitFor(() => expect(navigationControls.calls().at(-1)).toBe('clearDestinations'));
});

test.each([
  [() => navigationControls.answerTerms(false), /^Debes aceptar las condiciones/],
  [() => navigationControls.beginWith('notAuthorized'), /pudo iniciar \(notAuthorized\)/],
  [() => locationControls.setPermission('blocked', 'denied'), /^Activa la ubicación/],
])('a navigator that can’t start is reported once', async (prepare, text) => {
  prepare();
  await open();
  await waitFor(() => expect(told.errors).toEqual([expect.stringMatching(text)]));
});

test('a map that was opened without a connection starts guiding once there is one', async () => {
  navigationControls.beginWith('networkError');
  await open();
  await waitFor(() => expect(told.errors).toHaveLength(1));
  navigationControls.beginWith('ok');
  await waitFor(() => expect(guidances()).toHaveLength(1), { timeout: 15_000 });
  await waitFor(() => expect(mapControls.markers()).toHaveLength(2));
  expect(told.errors).toEqual([]);
});

test('the map follows the vehicle until somebody moves it, and again on request', async () => {
  const show = await open({ navigationPlan: null, stops: [] });
  const shownAt = () => mapControls.camera()?.target.longitude ?? 0;
  await waitFor(() => expect(shownAt()).toBeCloseTo(at(0).lng, 5));
  expect(mapControls.lines().map(({ strokeColor }) => strokeColor)).toEqual(['#F7FBFF', '#B6F000']);
  await waitFor(() => expect(mapControls.markers()).toHaveLength(1));

  act(() => mapControls.setCamera({ bearing: 40 }));
  await screen.findByRole('button', { name: 'Volver a seguir mi vehículo' });
  await show({ location: fixAt(at(400)) });
  await waitFor(() =>
    expect(mapControls.markers()[0]?.coordinate.longitude).toBeCloseTo(at(400).lng, 5),
  );
  expect(shownAt()).toBeCloseTo(at(0).lng, 5);

  fireEvent.press(screen.getByRole('button', { name: 'Volver a seguir mi vehículo' }));
  await waitFor(() => expect(shownAt()).toBeCloseTo(at(400).lng, 5));
  await drive(at(400));
});
