/*
 * Pins down the tone and icon that typical titles lead to.
 */
import { inferIcon, inferTone } from './inference';

// 'Revisa tus permisos' gets the shield because 'permisos' contains 'sos', while its tone comes
// from 'permiso'.
test.each([
  ['Cuenta eliminada', 'danger', 'alert-circle-outline'],
  ['Sesiones cerradas', 'success', 'lock-closed-outline'],
  ['Contraseña corta', 'warning', 'lock-closed-outline'],
  ['Ingreso biométrico activo', 'info', 'finger-print-outline'],
  ['Revisa tus permisos', 'warning', 'shield-checkmark-outline'],
  ['ÉXITO', 'success', 'checkmark-circle-outline'],
])('a dialog titled "%s" has the tone %s and the icon %s', (title, tone, icon) => {
  expect(inferTone(title, [])).toBe(tone);
  expect(inferIcon(inferTone(title, []), title)).toBe(icon);
});

// By its title alone, 'guardadas' would make this a success.
test('a destructive button gives any dialog the danger tone', () => {
  expect(inferTone('Preferencias guardadas', [{ text: 'Borrar', style: 'destructive' }])).toBe(
    'danger',
  );
});
