import type { TownLife } from '../../town/townLife';
import { actions } from './actions';
import { choice, element, group, select, showChoice } from './elements';
import { ownEmail, pull } from './service';

const READ_MS = 3000;
const LIFE = [
  { value: 'true', text: 'Simulados' },
  { value: 'false', text: 'Ninguno' },
];
const SPEEDS = ['1', '2', '4'].map((value) => ({ value, text: `× ${value}` }));
const COUNTS = ['0', '6', '18', '60', '200'].map((value) => ({ value, text: value }));

const CHANGES = {
  reviewComment: 'La foto no se lee bien.',
  changesRequested: ['Foto de la licencia por delante'],
};
const DECISIONS = {
  APPROVED: 'Aprobar conductor',
  CHANGES_REQUIRED: 'Pedir correcciones',
  REJECTED: 'Rechazar',
};

/** How much happens in the town, and what Kelto's staff decide. */
export function townGroup(): HTMLElement {
  const { action, run, refusal } = actions();
  const change = (changes: Partial<TownLife>) =>
    run(async () => show(await pull<TownLife>('simulation', changes)));
  const drivers = select(LIFE, 'true', (value) => change({ drivers: value === 'true' }));
  const passengers = select(LIFE, 'true', (value) => change({ passengers: value === 'true' }));
  const speed = select(SPEEDS, '1', (value) => change({ speed: Number(value) }));
  const vehicles = select(COUNTS, '18', (value) => change({ vehicles: Number(value) }));
  function show(life: TownLife): void {
    for (const [list, value] of [
      [drivers, life.drivers],
      [passengers, life.passengers],
      [speed, life.speed],
      [vehicles, life.vehicles],
    ] as const) {
      // A list that somebody is using may be open, or show a choice that is still being sent.
      if (!list.matches(':focus')) showChoice(list, String(value));
    }
  }
  // These also change when the service restarts, or on the page next to the other phone.
  const read = () => void pull<TownLife>('simulation', {}).then(show, () => {});
  read();
  setInterval(read, READ_MS);

  return group(
    'Ciudad',
    element(
      'div',
      { className: 'lines' },
      choice('Conductores', drivers),
      choice('Pasajeros', passengers),
      choice('Ritmo', speed),
      choice('Vehículos', vehicles),
    ),
    element(
      'div',
      { className: 'row' },
      ...Object.entries(DECISIONS).map(([status, text]) =>
        action(text, async () =>
          pull('applications', {
            email: await ownEmail(),
            status,
            ...(status === 'CHANGES_REQUIRED' && CHANGES),
          }),
        ),
      ),
      action('Términos nuevos', newTerms),
      action('Volver a empezar', () => pull('reset', {})),
    ),
    refusal,
  );
}

const newTerms = () =>
  pull('legal', {
    type: location.hostname.startsWith('driver') ? 'DRIVER_TERMS' : 'PASSENGER_TERMS',
  });
