import { openPlanner } from '@/testing/passengerPlan';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute } from '@/testing/workingUnit';

const service = serviceInTests();
const { lat, lng } = alongRoute(4000);
const WORK = {
  id: 'trabajo',
  label: 'Trabajo',
  address: 'Avenida Bella Vista',
  kind: 'WORK',
} as const;
const HOSPITAL = { placeId: 'recent', description: 'Hospital Central', mainText: 'Hospital' };

test('the answer for an earlier destination never replaces a later choice', async () => {
  const { actions, plan } = await openPlanner(service);
  service.faults.next('/maps/geocode', { delayMs: 400 });
  const earlier = actions.chooseSuggestion(HOSPITAL);
  await actions.chooseSavedPlace({ ...WORK, lat, lng });
  expect(plan()).toMatchObject({ stage: 'READY', destination: { label: 'Trabajo' } });
  await earlier;
  expect(plan()).toMatchObject({ query: 'Trabajo', destination: { label: 'Trabajo' } });
});

test('a destination that was cleared while it was looked up stays cleared', async () => {
  const { actions, plan } = await openPlanner(service);
  service.faults.next('/maps/directions', { delayMs: 300 });
  const choice = actions.chooseSavedPlace({ ...WORK, lat, lng });
  actions.clearDestination();
  await choice;
  expect(plan()).toMatchObject({
    destination: null,
    stage: 'PLANNING',
    isRouting: false,
    isQuoting: false,
    quote: null,
    message: '',
  });
});
