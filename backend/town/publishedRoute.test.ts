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
  // The hospital is some blocks away. The vehicle drives past the stadium's door.
  expect(stops).toEqual(
    expect.arrayContaining([
      expect.objectContaining({
        name: 'Hospital Central',
        address: 'Sector Hospital Central, Avenida Raúl Leoni',
      }),
      expect.objectContaining({
        name: 'Estadio Monumental',
        address: 'Estadio Monumental, Juanico',
      }),
    ]),
  );
});
