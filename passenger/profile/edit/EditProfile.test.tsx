import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { EditProfile } from './EditProfile';
import { bodyOf, formOf, problemOf } from './profileForm';

const service = serviceInTests();
beforeEach(() => motionControls.setReduced(true));

test('a newer profile fills the fields that weren’t edited, and the whole form is saved', async () => {
  const account = service.world.accounts.find('pasajera@example.com')!;
  await openScreen('passenger/(tabs)/profile/edit', EditProfile, { as: 'pasajera@example.com' });
  const type = (name: string, text: string) =>
    fireEvent.changeText(screen.getByLabelText(name), text);
  await screen.findByLabelText('Nombre completo');
  type('Nombre completo', ' Ana Pérez ');
  type('Teléfono de emergencia', '0414-5559999');
  service.world.accounts.update(account, { city: 'Punta de Mata', name: 'Otra' });
  await act(() => passengerQueries.invalidateQueries({ queryKey: passengerKeys.profile }));
  await waitFor(() => expect(screen.getByLabelText('Ciudad').props.value).toBe('Punta de Mata'));
  expect(screen.getByLabelText('Nombre completo').props.value).toBe(' Ana Pérez ');

  service.faults.next('/client/profile', { delayMs: 200 });
  fireEvent.press(screen.getByRole('button', { name: 'Guardar cambios' }));
  type('Documento', 'V-1');
  await screen.findByText('Perfil actualizado');
  expect(account).toMatchObject({
    name: 'Ana Pérez',
    city: 'Punta de Mata',
    documentId: '',
    emergencyPhone: '0414-5559999',
  });
  expect(screen.getByLabelText('Nombre completo').props.value).toBe('Ana Pérez');
  expect(screen.getByLabelText('Documento').props.value).toBe('V-1');
});

const LOADED = formOf({
  name: 'Ana',
  email: 'ana@example.com',
  phone: '0414-12 ext. 3',
  emergencyPhone: '0412-5550000',
});

test.each([
  [{}, undefined],
  [{ name: ' A ' }, 'Revisa tu nombre'],
  [{ email: 'ana@example' }, 'Correo inválido'],
  [{ phone: '123456' }, 'Teléfono inválido'],
  [{ phone: '58+4141234567' }, 'Teléfono inválido'],
  [{ phone: '+58 (414) 123.45-67' }, undefined],
  [{ birthDate: '1990-1-5' }, 'Fecha inválida'],
])('the change %j is reported as %s', (change, title) => {
  expect(problemOf({ ...LOADED, ...change }, LOADED)?.[0]).toBe(title);
});

test('only a changed phone number is cleaned up, and a birth date is sent as midnight', () => {
  const changed = { ...LOADED, phone: '+58 (414) 123.45-67', birthDate: '1990-01-05' };
  expect(bodyOf(changed, LOADED)).toMatchObject({
    phone: '+584141234567',
    birthDate: '1990-01-05T00:00:00.000Z',
  });
  expect(bodyOf(LOADED, LOADED)).toMatchObject({
    phone: '0414-12 ext. 3',
    emergencyPhone: '0412-5550000',
    birthDate: '',
  });
});
