import type { Point } from '@/domain/geometry';

import { TRAYECTOS } from '../../town/trayectos';
import { button, choice, element, group, radios, select } from './elements';
import { position } from './position';
import type { Pace } from './position';
import { townMap } from './townMap';

const PLACES = TRAYECTOS.flatMap(({ origin, destination, line }) => [
  { text: origin, point: line[0] as Point },
  { text: destination, point: line.at(-1) as Point },
]);

const PACES: { value: Pace; text: string }[] = [
  { value: 'still', text: 'Quieto' },
  { value: 'walking', text: 'A pie' },
  { value: 'driving', text: 'En vehículo' },
];

export function placeGroup(): HTMLElement {
  const places = element(
    'div',
    { className: 'places' },
    townMap(),
    ...PLACES.map(({ text, point }) => button(text, () => position.change({ point }))),
  );
  const point = choice('Latitud, longitud', coordinates());
  return group('Ubicación', places, element('div', { className: 'lines' }, point));
}

function coordinates(): HTMLInputElement {
  const input = element('input', { inputMode: 'decimal', spellcheck: false, autocomplete: 'off' });
  const show = () => {
    const { lat, lng } = position.current().point;
    if (document.activeElement !== input) input.value = `${lat.toFixed(5)}, ${lng.toFixed(5)}`;
  };
  input.addEventListener('change', () => {
    const point = readPoint(input.value);
    input.setCustomValidity(point ? '' : 'Escribe por ejemplo: 9.7509, -63.1766');
    if (input.reportValidity() && point) position.change({ point });
  });
  position.onChange(show);
  show();
  return input;
}

function readPoint(text: string): Point | null {
  const match = /^\s*(-?\d+(?:\.\d+)?)\s*[,; ]\s*(-?\d+(?:\.\d+)?)\s*$/.exec(text);
  const [lat, lng] = [Number(match?.[1]), Number(match?.[2])];
  return Math.abs(lat) <= 90 && Math.abs(lng) <= 180 ? { lat, lng } : null;
}

export function movementGroup(): HTMLElement {
  const { pace, trayectoId } = position.current();
  const line = select(
    TRAYECTOS.map(({ id, name }) => ({ value: id, text: name })),
    trayectoId,
    (value) => position.change({ trayectoId: value }),
  );
  line.ariaLabel = 'Recorrido';
  const paces = radios('pace', PACES, pace, (value) => position.change({ pace: value as Pace }));
  position.onChange(() => paces.show(position.current().pace));
  return group(
    'Movimiento',
    paces.row,
    element('div', { className: 'row' }, line, button('Volver', position.turnRound)),
  );
}
