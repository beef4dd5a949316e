import { settingsFrom } from './settings';

test('settings come from the environment, with defaults for the rest', () => {
  const env = { PORT: '0', DEV_LEVERS: 'on', PUBLIC_ORIGIN: 'https://kelto.example.com/app/' };
  expect(settingsFrom(env)).toMatchObject({
    port: 0,
    host: '127.0.0.1',
    devLevers: true,
    webPush: false,
    publicOrigin: 'https://kelto.example.com',
  });
});

test.each([
  ['PORT', '70000'],
  ['ACCESS_TOKEN_SECONDS', 'pronto'],
  ['DEV_LEVERS', 'maybe'],
  ['PUBLIC_ORIGIN', 'example.com'],
  ['EXCHANGE_RATE', '36,5'],
  ['TIME_SURCHARGE', 'noche'],
])('%s can’t be "%s", and the message says so', (name, value) => {
  expect(() => settingsFrom({ [name]: value })).toThrow(new RegExp(`^${name} must .*"${value}"`));
});
