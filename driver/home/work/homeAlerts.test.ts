import { phoneWays } from '../phoneWays';
import { homeAlerts, operationalNotice } from './homeAlerts';

type HomeData = Parameters<typeof homeAlerts>[0];
const READY = {
  driver: { approved: true },
  unit: { id: 'unit-1' },
  trayecto: { id: 'route-1', code: 'T-01', origin: 'Centro', destination: 'Tipuro' },
  direction: null,
  online: false,
  paused: false,
  finance: null,
  accountError: '',
} as HomeData;
const zone = (figures: object) =>
  ({ id: 'zone-1', name: 'Tipuro', waitingSeats: 3, ...figures }) as HomeData['direction'];

const alertsOf = (changes: object, hearsAlerts: boolean | null) =>
  homeAlerts({ ...READY, ...changes }, hearsAlerts, phoneWays.atWorkAlert);

test.each<[string, Partial<HomeData>, boolean | null, string[]]>([
  ['nothing to say', {}, null, []],
  ['no approval', { driver: { approved: false } }, null, ['Perfil en revisión']],
  ['no unit', { unit: null }, true, ['Unidad pendiente']],
  [
    'no trayecto, no alerts',
    { trayecto: null },
    false,
    ['Trayecto pendiente', 'Alertas de pasajeros pendientes'],
  ],
  ['trayectos that are still loading', { trayecto: null, areTrayectosAwaited: true }, true, []],
  [
    'one vehicle missing',
    { direction: zone({ vehiclesNeeded: 1, requestCount: 4 }) },
    true,
    ['Faltan 1 vehículo'],
  ],
  [
    'passengers',
    { direction: zone({ requestCount: 1 }) },
    true,
    ['Pasajeros compatibles con tu trayecto'],
  ],
])('the alerts with %s', (_case, changes, hearsAlerts, expected) => {
  const titles = alertsOf(changes, hearsAlerts).map(({ title }) => title);
  expect(titles).toEqual(expected);
});

test('a liquidation in progress is shown with its amount and status', () => {
  const liquidations = [
    { id: 'paid', status: 'PAID' as const, amountUsd: 3 },
    { id: 'open', status: 'IN_REVIEW' as const, amountUsd: 12.5 },
  ];
  const finance = { liquidations } as HomeData['finance'];
  expect(alertsOf({ finance }, true)[0]).toMatchObject({
    id: 'liquidation-open',
    body: '$12.50 · En revisión · lunes, miércoles y viernes',
  });
});

test('a failed refresh is reported before anything else', () => {
  expect(operationalNotice(READY)).toBe('Trayecto listo: T-01 · Centro → Tipuro.');
  expect(operationalNotice({ ...READY, accountError: 'Sin conexión' })).toMatch(/^No pudimos/);
});
