import { render, screen, waitFor } from '@testing-library/react-native';

import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { mapControls } from '@/device/map/MemoryMap';
import { resetPhone } from '@/device/simulated/phone';
import { encodePolyline } from '@/domain/geometry';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';

import TrayectoMap from './TrayectoMap';
import { TrayectoMapModal } from './TrayectoMapModal';

beforeEach(resetPhone);

const line = [
  { lat: 9.75, lng: -63.18 },
  { lat: 9.75, lng: -63.16 },
];
const trayecto = {
  id: 't',
  code: 'T-01',
  name: 'Centro → Sur',
  origin: 'Plaza',
  destination: 'Mercado',
  polyline: encodePolyline(line),
  approximateDistanceKm: 12.34,
} as Trayecto;

const open = (changes: Partial<Trayecto> = {}) =>
  render(
    <KeltoDriverThemeProvider>
      <TrayectoMapModal
        open
        Map={TrayectoMap}
        trayecto={{ ...trayecto, ...changes }}
        activeUnits={3}
        onClose={() => undefined}
      />
    </KeltoDriverThemeProvider>,
  );

test('the map shows the whole line, with a named marker at each end', async () => {
  open();
  await waitFor(() => expect(mapControls.markers()).toHaveLength(2));
  expect(mapControls.markers().map(({ title, zIndex }) => [title, zIndex])).toEqual([
    ['Plaza', 40],
    ['Mercado', 41],
  ]);
  const [drawn] = mapControls.lines();
  expect(drawn?.coordinates).toHaveLength(2);
  expect(drawn?.strokeColor).toBe('#2563ebff');
  expect(mapControls.camera()).toMatchObject({ target: { latitude: 9.75 }, zoom: 13 });
  screen.getByText('Centro ↔ Sur');
  screen.getByText('12.3 km aprox. · 3 unidades activas ahora');
});

test('a trayecto without a line says so, and still shows what is known', async () => {
  open({ polyline: encodePolyline(line.slice(1)), approximateDistanceKm: undefined });
  screen.getByText('Este trayecto aún no tiene línea');
  screen.getByText('3 unidades activas ahora');
});
