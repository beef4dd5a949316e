import { publishedRoute } from './publishedRoute';
import { townLife } from './townLife';
import { TRAYECTOS } from './trayectos';

test('the address of a stop is where the vehicle passes, not the place that it is named after', () => {
  const [, trayecto] = TRAYECTOS;
  const { stops } = publishedRoute(
    townLife({ sim: false, simSpeed: 1, simVehicles: 0 }),
    trayecto!,
    0,
  );
  // The square lies on Avenida Bolívar.
  expect(stops).toContainEqual(
    expect.objectContaining({ name: 'Plaza Bolívar', address: 'Calle Monagas' }),
  );
});
