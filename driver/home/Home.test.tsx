import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { LOCATION_TASK } from '@/core/location/driverTracking';
import { backgroundLocation } from '@/device/background-location';
import { backgroundLocationControls } from '@/device/background-location/index.simulated';
import { location } from '@/device/location';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import Home from './Home';

const service = serviceInTests();

const press = async (name: string | RegExp) =>
  fireEvent.press(await screen.findByRole('button', { name }));
const slide = async (label: string) =>
  fireEvent(await screen.findByRole('button', { name: label }), 'accessibilityAction', {
    nativeEvent: { actionName: 'activate' },
  });

const isTracked = () => LOCATION_TASK in backgroundLocationControls.running();

async function openHome(email: string) {
  // Asked for on an earlier day.
  await location.requestForegroundPermission();
  await backgroundLocation.requestPermission();
  await openScreen('home', Home, { as: email, neighbours: ['operation', 'agenda'] });
  await screen.findByText('FUERA DE LÍNEA');
  await act(async () => undefined); // what the phone answers at once
}

async function chooseDirection() {
  await press('Ver qué falta para conectarte');
  await press('Hacia Tipuro');
  await press('Ir al Inicio para conectar');
}

test('a driver chooses a direction, goes on line and ends the day', async () => {
  await openHome('mixta@example.com');
  await chooseDirection();
  await slide('Desliza para conectar');
  await press('Sí, ofrecer aire');
  await screen.findByText('DISPONIBLE');
  expect(isTracked()).toBe(true);

  await slide('Desliza para desconectar');
  await screen.findByText('FUERA DE LÍNEA');
  await waitFor(() => expect(isTracked()).toBe(false));
});

test('a start whose answer is lost leaves no unit running', async () => {
  await openHome('mixta@example.com');
  await chooseDirection();
  service.faults.next(/\/start$/, { lostAnswer: true });
  await slide('Desliza para conectar');
  await press('Operar sin aire');
  await screen.findByText('No pudimos iniciar la jornada');
  await press('Entendido');
  await screen.findByText('FUERA DE LÍNEA');
});
