import type { DirectionsRoute } from '@/domain/directions';

import {
  cleanNavigationInstruction,
  currentNavigationStep,
  formatWalkingDistance,
  navigationIcon,
  navigationSteps,
} from './navigation';

const route = (leg: object) => ({ legs: [leg] }) as unknown as DirectionsRoute;
const ONWARD = 'Continúa hacia el punto Kelto';

test.each([
  [
    '  Gira a la&nbsp;<b>izquierda</b>\nen la <i>Av. Bolívar</i> ',
    'Gira a la izquierda en la Av. Bolívar',
  ],
  ['Calle 5 &AMP; 6, &quot;La Plaza&quot; &#39;B&#39; &lt;', 'Calle 5 & 6, "La Plaza" \'B\' &lt;'],
  ['&amp;nbsp;&amp;quot;', '&nbsp;"'],
  [undefined, ''],
])('%j is read as %j', (written, clean) => {
  expect(cleanNavigationInstruction(written)).toBe(clean);
});

test('a step without an instruction tells the passenger to go on, and invalid values are dropped', () => {
  const steps = [
    { instruction: '<b></b>', distance: { value: -12 }, duration: { value: '30' }, polyline: 7 },
    null,
  ];
  const onward = { instruction: ONWARD, distanceMeters: 0 };
  expect(navigationSteps(route({ steps }))).toEqual([
    { ...onward, durationSeconds: 30 },
    { ...onward, durationSeconds: 0 },
  ]);
});

test.each([
  [undefined, 0],
  [route({ distance: { value: 410 }, steps: 'none' }), 410],
])('without steps, the whole route is the step (%#)', (way, distanceMeters) => {
  expect(currentNavigationStep(way)).toEqual({
    instruction: ONWARD,
    distanceMeters,
    durationSeconds: 0,
  });
});

test.each([
  ['GIRA A LA IZQUIERDA', 'arrow-back'],
  ['Dobla a la <b>derecha</b> en la rotonda', 'arrow-forward'],
  ['En la glorieta, toma la segunda salida', 'sync'],
  ['Llegaste al punto de encuentro', 'location'],
  [ONWARD, 'location'],
  ['Continúa por Av. Bolívar', 'arrow-up'],
])('"%s" has the icon %s', (instruction, icon) => {
  expect(navigationIcon(instruction)).toBe(icon);
});

test.each([
  [undefined, '0 m'],
  [-50, '0 m'],
  [5, '10 m'],
  [994, '990 m'],
  [995, '1000 m'],
  [1450, '1.5 km'],
  [9999, '10.0 km'],
  [10_500, '11 km'],
])('%s metres are shown as %s', (meters, text) => {
  expect(formatWalkingDistance(meters)).toBe(text);
});
