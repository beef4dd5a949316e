import {
  categoryVisual,
  matchesFilter,
  NOTIFICATION_FILTERS,
  relativeTime,
} from './notificationRules';

test.each([
  ['SERVICE_NOTICE', 'danger', 'NOTICES', 'Aviso urgente'],
  ['service_notice', 'INFO', 'NOTICES', 'Comunicado'],
  ['SHARED_RIDE', 'RIDE_MATCHED', 'TRIPS', 'Viaje'],
  ['SHARED_RIDE_PAYMENT', 'PAYMENT_CONFIRMED', 'TRIPS BALANCE', 'Pago'],
  ['SHARED_RIDE_REFUND', 'REFUND', 'TRIPS BALANCE', 'Devolución'],
  ['RECHARGES', 'RECHARGE_PAID', 'BALANCE', 'Recarga'],
  ['FINANCING', 'WARNING', 'BALANCE', 'Importante'],
  ['SECURITY', 'SECURITY', 'SUPPORT', 'Soporte'],
  ['ACCOUNT', 'danger', 'ACCOUNT', 'Cuenta'],
  ['', '', '', 'Cuenta'],
])(
  'a notification of category %s and type %s matches "%s" and is labelled %s',
  (category, type, filters, label) => {
    const taking = NOTIFICATION_FILTERS.filter(({ key }) => matchesFilter({ category }, key));
    expect(taking.map(({ key }) => key).join(' ')).toBe(`ALL ${filters}`.trim());
    expect(categoryVisual({ category, type }).label).toBe(label);
  },
);

test.each([
  [-30, 'Ahora'],
  [59, 'Ahora'],
  [60, 'Hace 1 min'],
  [3599, 'Hace 59 min'],
  [3600, 'Hace 1 h'],
  [86_399, 'Hace 23 h'],
  [86_400, '04 mar.'],
])('%i seconds ago reads "%s"', (seconds, text) => {
  const now = Date.parse('2026-03-05T12:00:00Z');
  expect(relativeTime(new Date(now - seconds * 1000).toISOString(), now)).toBe(text);
});
