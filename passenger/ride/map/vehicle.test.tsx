import { fireEvent, render, screen } from '@testing-library/react-native';

import { arrivalTimerLabel } from './arrivalTimer';
import { RideVehicleIdentity } from './RideVehicleIdentity';
import { vehicleIdentityText } from './vehicleIdentityText';

const NOW = Date.parse('2026-03-01T12:00:00Z');

test.each([
  [{ arrived: true, fresh: false }, 'Llegó'],
  [{ fresh: false, deadline: NOW + 9000, sampledAt: NOW }, 'Sin GPS reciente'],
  [{ deadline: NOW + 125_000, sampledAt: NOW - 45_000 }, '2:05 min'],
  [{ deadline: NOW + 125_000, sampledAt: NOW - 45_001 }, 'Calculando…'],
  [{ deadline: NOW + 3_600_000, sampledAt: NOW + 1000 }, '60:00 min'],
  [{ deadline: NOW + 3_600_000, sampledAt: NOW + 1001, demoMinutes: 3.2 }, '≈ 4 min'],
  [{ deadline: NOW + 200, sampledAt: NOW }, '0:01 min'],
  [{ deadline: NOW, sampledAt: NOW }, 'Actualizando'],
  [{ demoMinutes: 0 }, 'Calculando…'],
])('an arrival with %j is shown as "%s"', (arrival, text) => {
  expect(arrivalTimerLabel({ now: NOW, fresh: true, arrived: false, ...arrival })).toBe(text);
});

test.each([
  [
    { plate: ' ab-123cd ', make: 'Toyota', model: ' ', color: ' Azul ' },
    'AB-123CD',
    'Toyota',
    'Azul',
  ],
  [undefined, '', 'Vehículo Kelto', ''],
])('the plate, model and colour of %j are shown', (unit, plate, model, color) => {
  expect(vehicleIdentityText(unit)).toEqual({ plate, model, color });
});

test('a photo that can’t be loaded is replaced by a car icon until there is another photo', () => {
  const name = 'Fotografía registrada del vehículo';
  const shown = (file: string) => (
    <RideVehicleIdentity unit={{ plate: 'AB1', vehiclePhotoUrl: `https://a.example/${file}` }} />
  );
  const { rerender } = render(shown('1.jpg'));
  fireEvent(screen.getByLabelText(name), 'error');
  expect(screen.queryByLabelText(name)).toBeNull();
  rerender(shown('2.jpg'));
  expect(screen.getByLabelText(name)).toBeTruthy();
  rerender(<RideVehicleIdentity driver={{ id: 'd1' }} />);
  expect(screen.toJSON()).toBeNull();
});
