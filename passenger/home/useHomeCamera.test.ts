import type { Region } from '@/device/map/types';

import { regionFor } from './state/passengerPlace';
import { createMoves } from './useHomeCamera';

const HERE = { latitude: 9.75, longitude: -63.17 };
const region = (latitude: number): Region => ({ ...regionFor(HERE), latitude });
const WALK = region(1);
const WAY = region(2);
const VEHICLE = region(3);

function camera() {
  const seen: Region[] = [];
  const moves = createMoves((next) => seen.push(next));
  return { ...moves, seen: () => seen.splice(0) };
}

test('a walk is shown as soon as it is known, unless the passenger looks elsewhere by then', () => {
  const map = camera();
  map.showAccess(null, regionFor(HERE));
  map.frameAccess(() => null);
  expect(map.seen()).toEqual([regionFor(HERE)]);
  map.frameAccess(() => WALK);
  map.frameAccess(() => WALK);
  expect(map.seen()).toEqual([WALK]);

  map.awaitAccess();
  map.frameAccess(() => WALK);
  expect(map.seen()).toEqual([WALK]);

  map.showAccess(null);
  map.show(VEHICLE);
  map.awaitAccess();
  map.frameAccess(() => WALK);
  expect(map.seen()).toEqual([VEHICLE]);
});

test('a line is framed once, and never while the passenger looks elsewhere', () => {
  const map = camera();
  const frame = (way: string) => map.frameWay(way, () => WAY);
  ['a:IDA', 'a:IDA', 'a:VUELTA'].forEach(frame);
  expect(map.seen()).toEqual([WAY, WAY]);

  map.show(VEHICLE);
  frame('b:IDA');
  expect(map.seen()).toEqual([VEHICLE]);
  map.follow(HERE);
  frame('b:IDA');
  expect(map.seen()).toEqual([regionFor(HERE), WAY]);
});
