import type { Point } from '@/domain/geometry';

import { ROADS } from '../../town/trayectos';
import { position } from './position';

const MARGIN = 0.007;
const LATS = ROADS.flatMap(({ line }) => line.map(({ lat }) => lat));
const LNGS = ROADS.flatMap(({ line }) => line.map(({ lng }) => lng));
const SOUTH_WEST: Point = { lat: Math.min(...LATS) - MARGIN, lng: Math.min(...LNGS) - MARGIN };
const NORTH_EAST: Point = { lat: Math.max(...LATS) + MARGIN, lng: Math.max(...LNGS) + MARGIN };
const [WIDTH, HEIGHT] = [310, 284];
const STEP = 0.0005;

const toX = ({ lng }: Point) =>
  ((lng - SOUTH_WEST.lng) / (NORTH_EAST.lng - SOUTH_WEST.lng)) * WIDTH;
const toY = ({ lat }: Point) =>
  ((NORTH_EAST.lat - lat) / (NORTH_EAST.lat - SOUTH_WEST.lat)) * HEIGHT;

/**
 * A map of the town's trayectos with the phone on it. To move the phone, drag it, press anywhere on
 * the map, or use the arrow keys.
 */
export function townMap(): SVGElement {
  const map = draw('svg', {
    viewBox: `0 0 ${WIDTH} ${HEIGHT}`,
    class: 'map',
    tabindex: 0,
    role: 'application',
    'aria-label': 'Mapa de Maturín. Mueve el teléfono con las flechas.',
  });
  for (const { line, trayecto } of ROADS) {
    const points = line.map((point) => `${toX(point)},${toY(point)}`).join(' ');
    map.append(draw('polyline', { points, stroke: trayecto.color }));
  }
  const phone = draw('circle', { r: 13 });
  map.append(phone);

  const show = () => {
    const { point } = position.current();
    phone.setAttribute('cx', `${toX(point)}`);
    phone.setAttribute('cy', `${toY(point)}`);
  };
  position.onChange(show);
  show();

  const follow = (event: PointerEvent) => position.change({ point: pointAt(map, event) });
  map.addEventListener('pointerdown', (event) => {
    map.setPointerCapture(event.pointerId);
    follow(event);
  });
  map.addEventListener('pointermove', (event) => {
    if (map.hasPointerCapture(event.pointerId)) follow(event);
  });
  map.addEventListener('keydown', (event) => {
    const [north, east] = ARROWS[event.key] ?? [0, 0];
    if (!north && !east) return;
    event.preventDefault();
    const { lat, lng } = position.current().point;
    position.change({ point: { lat: lat + north * STEP, lng: lng + east * STEP } });
  });
  return map;
}

const ARROWS: Record<string, [north: number, east: number]> = {
  ArrowUp: [1, 0],
  ArrowDown: [-1, 0],
  ArrowRight: [0, 1],
  ArrowLeft: [0, -1],
};

function pointAt(map: Element, { clientX, clientY }: PointerEvent): Point {
  const { left, top, width, height } = map.getBoundingClientRect();
  const [x, y] = [(clientX - left) / width, (clientY - top) / height].map((share) =>
    Math.min(1, Math.max(0, share)),
  ) as [number, number];
  return {
    lat: NORTH_EAST.lat - y * (NORTH_EAST.lat - SOUTH_WEST.lat),
    lng: SOUTH_WEST.lng + x * (NORTH_EAST.lng - SOUTH_WEST.lng),
  };
}

function draw(name: string, attributes: Record<string, string | number>): SVGElement {
  const made = document.createElementNS('http://www.w3.org/2000/svg', name);
  for (const [key, value] of Object.entries(attributes)) made.setAttribute(key, `${value}`);
  return made;
}
