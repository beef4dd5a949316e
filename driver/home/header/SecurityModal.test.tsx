import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { useAuth } from '@/core/session/AuthProvider';
import { biometricsControls } from '@/device/biometrics/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { SecurityModal } from './SecurityModal';

serviceInTests();

function Security() {
  const { biometrics, enableBiometricLogin, disableBiometricLogin } = useAuth();
  return (
    <SecurityModal
      open
      biometrics={biometrics}
      onEnable={enableBiometricLogin}
      onDisable={disableBiometricLogin}
      onClose={jest.fn()}
    />
  );
}
const open = () => openScreen('home', Security, { as: 'mixta@example.com' });

test('biometrics can be switched on, and cancelling the prompt shows no error', async () => {
  await open();
  await screen.findByText('Activa huella digital para entrar más rápido');
  const toggle = screen.getByRole('switch');

  biometricsControls.answerNext('user_cancel');
  fireEvent.press(toggle);
  await waitFor(() => expect(biometricsControls.prompts()).toHaveLength(1));
  await waitFor(() => expect(toggle).toBeEnabled());
  expect(screen.queryByText('No pudimos cambiar la seguridad')).toBeNull();

  fireEvent.press(toggle);
  await screen.findByText('La próxima vez podrás entrar con huella digital.');
  expect(screen.getByRole('switch', { includeHiddenElements: true })).toBeChecked();
});

test('a phone without biometrics says why', async () => {
  biometricsControls.setHardware({ enrolled: false });
  await open();
  await screen.findByText('Configura primero una huella o rostro en los ajustes del teléfono.');
  expect(screen.getByRole('switch')).toBeDisabled();
});
