import { signIn } from '@/backend/testing/people';
import { TOKEN_KEY } from '@/core/storage/keys';
import { setStoredItem } from '@/core/storage/secureItems';
import { plainDecimal } from '@/domain/coordinates';
import { serviceInTests } from '@/testing/serviceInTests';

import { resolvePlaceLabel } from './resolvePlaceLabel';

const PLAZA = { latitude: 9.7457, longitude: -63.1832 };
const PATH = '/maps/reverse';

const service = serviceInTests();
beforeEach(async () => {
  const { token } = await signIn(service, 'pasajera');
  await setStoredItem(TOKEN_KEY, token);
});

test('a point gets its label from the service', async () => {
  expect(await resolvePlaceLabel(PLAZA)).toBe('Centro, Calle Monagas');
});

test('an invalid point isn’t looked up', async () => {
  const before = service.faults.calls(PATH);
  expect(await resolvePlaceLabel({ latitude: 91, longitude: 0 }, 'Casa')).toBe('Casa');
  expect(await resolvePlaceLabel({ latitude: NaN, longitude: 0 })).toBe('Punto seleccionado');
  expect(service.faults.calls(PATH)).toBe(before);
});

test('without an answer, the cleaned fallback becomes the label', async () => {
  service.faults.next(PATH, { status: 500 });
  expect(await resolvePlaceLabel(PLAZA, 'PV8M+2Q, Centro')).toBe('Centro');
  service.faults.next(PATH, { lostAnswer: true });
  expect(await resolvePlaceLabel(PLAZA, 'Centro')).toBe('Centro');
});

test.each([
  [-63.1832, '-63.1832'],
  [1e-7, '0.0000001'],
  [-1.25e-8, '-0.0000000125'],
  [0, '0'],
])('%p is written %s', (value, text) => {
  expect(plainDecimal(value)).toBe(text);
});
