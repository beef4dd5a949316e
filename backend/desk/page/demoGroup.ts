/*
 * Lets the signed-in passenger's trial run be started with a chosen scope, direction, look and
 * duration, or ended early. The lists hold the choices themselves, and nothing is sent until a
 * button is pressed. Both buttons look up the account's e-mail first and then call the same
 * `demo-session` endpoint.
 */
import { actions } from './actions';
import { choice, element, group, select } from './elements';
import { ownEmail, pull } from './service';

const SCOPES = [
  { value: 'INDIVIDUAL', text: 'Solo los de prueba' },
  { value: 'PUBLIC', text: 'Junto a los reales' },
];
const DIRECTIONS = [
  { value: 'BOTH', text: 'Ida y vuelta' },
  { value: 'IDA', text: 'Ida' },
  { value: 'VUELTA', text: 'Vuelta' },
];
const LOOKS = [
  { value: 'trial', text: 'Como prueba' },
  { value: 'presentation', text: 'Como presentación' },
];
const MINUTES = ['5', '15', '60'].map((value) => ({ value, text: `${value} min` }));

/** Starts and ends a trial run, without money, for the signed-in passenger. */
export function demoGroup(): HTMLElement {
  const { action, refusal } = actions();
  // Changing a list needs no reaction, because `begin` reads the values when it runs.
  const ignore = () => {};
  const scope = select(SCOPES, 'INDIVIDUAL', ignore);
  const direction = select(DIRECTIONS, 'BOTH', ignore);
  const look = select(LOOKS, 'trial', ignore);
  const minutes = select(MINUTES, '15', ignore);
  // The lists give strings, so the look becomes a boolean and '15' the number 15. The e-mail is
  // asked for at each press, so a change of account is noticed.
  const begin = async () =>
    pull('demo-session', {
      email: await ownEmail(),
      scope: scope.value,
      direction: direction.value,
      presentation: look.value === 'presentation',
      minutes: Number(minutes.value),
    });
  return group(
    'Sesión de prueba',
    element(
      'div',
      { className: 'lines' },
      choice('Vehículos', scope),
      choice('Sentido', direction),
      choice('Se muestra', look),
      choice('Duración', minutes),
    ),
    element(
      'div',
      { className: 'row' },
      action('Empezar', begin),
      action('Terminar', async () => pull('demo-session', { email: await ownEmail(), end: true })),
    ),
    refusal,
  );
}
