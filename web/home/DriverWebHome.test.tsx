import { act, fireEvent, screen } from 'expo-router/testing-library';

import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import DriverWebHome from './DriverWebHome';

const service = serviceInTests();

async function press(name: string | RegExp) {
  const [button] = await screen.findAllByRole('button', { name });
  if (!button) throw new Error(`${name} is not there`);
  await act(async () => void fireEvent.press(button));
}

async function openHome(email: string) {
  motionControls.setReduced(true);
  const app = await openScreen('home', DriverWebHome, {
    as: email,
    neighbours: ['operation', 'index'],
  });
  await screen.findByText('Mi actividad');
  await act(() => new Promise((resolve) => void setTimeout(resolve, 300))); // all has come up
  return app;
}

test('the home asks for what is missing, and leads to the operation for the rest', async () => {
  const app = await openHome('mixta@example.com');
  await press('Preparar jornada');
  await press('Hacia Tipuro');
  await press('Preparar jornada en el mapa');
  await app.leadsTo('/operation');
});

test('directions that can’t be read leave the way to the map open', async () => {
  service.faults.always('/driver/work-zones', { status: 503 });
  const app = await openHome('mixta@example.com');
  await screen.findByText(/^HTTP 503: .* · Reintentar$/, undefined, { timeout: 12_000 });
  await press('Preparar jornada');
  await press('Abrir mapa');
  await app.leadsTo('/operation');
});

test('who has no driver’s side may leave', async () => {
  const app = await openHome('pasajera@example.com');
  await act(async () => void fireEvent.press(screen.getByRole('tab', { name: 'Perfil' })));
  await press(/^Cerrar sesión/);
  await press('Salir');
  await app.leadsTo('/');
});
