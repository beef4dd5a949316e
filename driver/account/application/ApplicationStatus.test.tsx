import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { isDriverCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { ApplicationStatus } from './ApplicationStatus';

const service = serviceInTests();
beforeEach(() => motionControls.setReduced(true));

const APPLICANT = 'postulante@example.com';
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

function Watched({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  return (
    <>
      <Text>{isDriverCapable(user) ? 'Cuenta que conduce' : 'Cuenta de pasajero'}</Text>
      {children}
    </>
  );
}
const open = () =>
  openScreen('application', ApplicationStatus, {
    as: APPLICANT,
    neighbours: ['home', 'register', 'mode'],
    Frame: Watched,
  });

test('an applicant who is approved while the app is open enters the home as a driver', async () => {
  const { leadsTo } = await open();
  await screen.findByText('Necesitamos una foto más clara de tu licencia.');
  screen.getByText('Cuenta de pasajero');

  const { driver } = service.world.accounts.find('mixta@example.com')!;
  const account = service.world.accounts.find(APPLICANT)!;
  act(() => service.world.accounts.update(account, { driver }));
  press('Actualizar');
  await leadsTo('/home');
  screen.getByText('Cuenta que conduce');
});

test('without an answer from the service, the screen shows the status that the account knows', async () => {
  service.faults.always('/driver/application', { status: 400, message: 'Ahora no.' });
  await open();
  await screen.findByText('Ahora no.');
  screen.getByText('CORRECCIÓN PENDIENTE');
  service.faults.clear();
  press('Actualizar');
  await screen.findByText('Datos por corregir');
  await waitFor(() => expect(screen.queryByText('Ahora no.')).not.toBeOnTheScreen());
});
