/*
 * Replaces the browser's geolocation with a simulated one. A position arrives through the storage
 * key, at load and on later changes, or through the published `moveTo`. Both ways end in `moveTo`,
 * which updates the shared place, notes the time and tells the watchers. A timer tells them again
 * each second, and `found` builds every reading anew, so a speed that is no longer renewed drops
 * to zero.
 */
import { TOWN_CENTER } from '@/domain/coordinates';

import { publish } from './browserControls';

interface Place {
  latitude: number;
  longitude: number;
  speed: number | null;
  heading: number | null;
}

/** The storage key of the position, which the control writes, perhaps from another window. */
const KEY = 'desk.position';
const FIX_MS = 1000;
/**
 * If the control hasn't written the position for this long, it was closed, and the position stands
 * still.
 */
const MOVING_MS = 3000;

const listeners = new Map<number, PositionCallback>();
let made = 0;
/**
 * Zero counts as long ago, so the phone stands still until the first move.
 */
let movedAt = 0;
let place: Place = { ...TOWN_CENTER, speed: 0, heading: null };

function moveTo(next: Partial<Place>) {
  place = { ...place, ...next };
  movedAt = Date.now();
  tell();
}

function tell() {
  for (const listener of listeners.values()) listener(found());
}

function found(): GeolocationPosition {
  // With a last move 2 s ago the stored speed is reported, with one 3 s ago it is 0. The heading
  // stays as it was.
  const isMoving = Date.now() - movedAt < MOVING_MS;
  const values = {
    ...place,
    speed: isMoving ? place.speed : 0,
    accuracy: 8,
    altitude: null,
    altitudeAccuracy: null,
  };
  const coords = { ...values, toJSON: () => values };
  const timestamp = Date.now();
  return { coords, timestamp, toJSON: () => ({ coords: values, timestamp }) };
}

function follow(stored: string | null) {
  if (!stored) return;
  // The defaults only replace missing values; a stored null stays null.
  const { point, speed = 0, heading = null } = JSON.parse(stored);
  moveTo({ latitude: point.lat, longitude: point.lng, speed, heading });
}

const source: Geolocation = {
  getCurrentPosition: (listener) => void setTimeout(() => listener(found())),
  watchPosition(listener) {
    // Counting up first makes 1 the first id, so no watch has the falsy id 0. The first reading
    // comes with the next move or tick.
    made += 1;
    listeners.set(made, listener);
    return made;
  },
  clearWatch: (id) => void listeners.delete(id),
};
Object.defineProperty(navigator, 'geolocation', { value: source });

const { permissions } = navigator;
/**
 * `query` must keep its receiver, since browsers reject the call without it.
 */
const ask = permissions.query.bind(permissions);
permissions.query = async (wanted) => {
  const status = await ask(wanted);
  if (wanted.name === 'geolocation') Object.defineProperty(status, 'state', { value: 'granted' });
  return status;
};

follow(localStorage.getItem(KEY));
// Browsers send this event to other documents of the same origin, not to the one that wrote. A
// removed key gives null, which leaves the position as it is.
addEventListener('storage', ({ key, newValue }) => key === KEY && follow(newValue));
// A phone that stands still keeps getting positions, too.
setInterval(tell, FIX_MS);
publish('location', { moveTo });
