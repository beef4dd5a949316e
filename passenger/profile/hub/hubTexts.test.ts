import { accountActions, freeRidesTitle, type HubFacts, quickActions } from './hubTexts';

const facts = (patch: Partial<HubFacts>): HubFacts => ({
  balance: 0,
  reputation: undefined,
  freeRides: 0,
  unread: 0,
  placeCount: 0,
  driverCount: 0,
  tripCount: 0,
  ...patch,
});

test.each([
  [0, 'Tu próximo viaje puede salir gratis', 'Invita amigos a Kelto'],
  [1, 'Tienes 1 viaje gratis', '1 viaje gratis disponible'],
  [2, 'Tienes 2 viajes gratis', '2 viajes gratis disponibles'],
])('the texts for %s free rides', (freeRides, title, value) => {
  expect(freeRidesTitle(freeRides)).toBe(title);
  const links = accountActions(facts({ freeRides }));
  expect(links.find(({ label }) => label === 'Invita y gana')?.value).toBe(value);
});

test('the links show no value for unknown trips, reputation or balance', () => {
  const valueOf = (name: string, known: Partial<HubFacts>) =>
    quickActions(facts(known)).find(({ label }) => label === name)?.value;
  expect(valueOf('Reputación', {})).toBeUndefined();
  expect(valueOf('Viajes realizados', { tripCount: null })).toBeUndefined();
  expect(valueOf('Viajes realizados', { tripCount: 0 })).toBe('Aún no tienes viajes');
  expect(valueOf('Saldo', { balance: null })).toBeUndefined();
  expect(valueOf('Saldo', { balance: 0 })).toBe('$0.00 disponible');
});
