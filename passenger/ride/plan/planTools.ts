import type { Coordinates } from '@/domain/coordinates';
import type { DirectionsRoute } from '@/domain/directions';
import type { SavedPlacesStore } from '@/passenger/trayectos/places/useSavedRidePlaces';

import type { LiveRide } from '../live/liveRide';
import type { PlannerPlace, PlanState, PlanStore } from './state';

/** What the planner needs from the screen around it. */
export interface PlannerDoors {
  /** Changes or clears parameters in the screen's address. */
  setParams(params: Record<string, string>): void;
  toHome(): void;
  /** Back to the screen where the passenger chose a vehicle. */
  back(): void;
  saveCustomPlace: SavedPlacesStore['saveCustomPlace'];
  remember: SavedPlacesStore['remember'];
}

/** Shared by all parts of the planner. */
export interface PlanTools {
  store: PlanStore;
  live: LiveRide;
  doors(): PlannerDoors;
  get(): PlanState;
  set(patch: Partial<PlanState>): void;
  /**
   * Shows a message. The screen has room for only one, so it replaces the last one, including the
   * ride's.
   */
  say(text: string): void;
}

export type FindRoute = (
  destination: PlannerPlace,
  origin?: Coordinates,
) => Promise<DirectionsRoute | null>;
