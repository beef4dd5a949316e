import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';

import { regionFor } from './state/passengerPlace';
import { createMoves } from './useHomeCamera';

const HERE = { latitude: 9.75, longitude: -63.17 };
const region = (latitude: number): Region => ({ ...regionFor(HERE), latitude });
const WALK = region(1);
const WAY = region(2);
const VEHICLE = region(3);

function camera(shown = () => regionFor(HERE)) {
  const seen: Region[] = [];
  const moves = createMoves((next) => seen.push(next), shown);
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

test('the map goes along with a passenger who leaves it, but not if they have moved it', () => {
  jest.useFakeTimers();
  const [far, further] = [9.78, 9.79].map((latitude) => ({ ...HERE, latitude }));
  // The passenger has zoomed in.
  const near = (place: Coordinates) => ({ ...place, latitudeDelta: 0.002, longitudeDelta: 0.002 });
  let shown = near(HERE);
  const map = camera(() => shown);
  map.follow(HERE);
  // The phone corrects a wrong position.
  for (const place of [far!, HERE, far!]) {
    map.accompany(place);
    jest.advanceTimersByTime(5000);
  }
  expect(map.seen()).toEqual([regionFor(HERE)]);
  map.accompany(further!);
  jest.advanceTimersByTime(2000);
  expect(map.seen()).toEqual([near(further!)]);

  // It stays at a vehicle that they have chosen, until they close its card.
  shown = near(further!);
  map.show(VEHICLE);
  map.accompany(HERE);
  jest.advanceTimersByTime(7000);
  map.follow();
  map.accompany(HERE);
  jest.advanceTimersByTime(7000);
  expect(map.seen()).toEqual([VEHICLE, near(HERE)]);

  // They move it by hand just after they have left it.
  shown = near(HERE);
  map.accompany(far!);
  shown = VEHICLE;
  jest.advanceTimersByTime(7000);
  expect(map.seen()).toEqual([]);
  jest.useRealTimers();
});
