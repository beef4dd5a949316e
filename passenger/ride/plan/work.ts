import type { Coordinates } from '@/domain/coordinates';
import type { DirectionsRoute } from '@/domain/directions';
import type { SavedPlacesStore } from '@/passenger/trayectos/places/useSavedRidePlaces';

import type { LiveRide } from '../live/liveRide';
import type { PlannerPlace, PlanState, PlanStore } from './state';

/** What the planner needs of the screen around it. */
export interface PlannerDoors {
  /** Empties or changes what was handed over in the address. */
  setParams(params: Record<string, string>): void;
  toHome(): void;
  /** Back to where a direct request was begun. */
  back(): void;
  saveCustomPlace: SavedPlacesStore['saveCustomPlace'];
  remember: SavedPlacesStore['remember'];
}

/** What the parts of the planner work with. */
export interface PlanWork {
  store: PlanStore;
  live: LiveRide;
  doors(): PlannerDoors;
  get(): PlanState;
  set(patch: Partial<PlanState>): void;
  /** The screen's one message: a new one takes the place of the last, also of the ride's. */
  say(text: string): void;
}

export type FindRoute = (
  destination: PlannerPlace,
  origin?: Coordinates,
) => Promise<DirectionsRoute | null>;
