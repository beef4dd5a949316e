import type { CorridorAccess, PublishedRoute, TrackedUnit, UnitArrival } from '@/domain/corridors';
import type { DemoSession, RideRequest } from '@/domain/rides';
import type { Direction } from '@/domain/values';

/** The parts of the service's answers that the home and a ride's map use. Any may be missing. */

export interface NearbyFlows {
  /** Vehicles from the whole town. Those of `flows` are used only if there are none here. */
  units?: TrackedUnit[];
  flows?: NearbyFlow[];
  /** The nearest trayecto, if the passenger is near enough to use it. */
  compatibleRoute?: Pick<PublishedRoute, 'id' | 'color' | 'polyline'>;
}

export interface NearbyFlow {
  id: string;
  isNearby?: boolean;
  route?: PublishedRoute;
  units?: TrackedUnit[];
}

/**
 * How the vehicles of one direction reach the passenger, and how the passenger reaches their line.
 */
export interface ApproachAnswer {
  route?: PublishedRoute;
  /** The published direction that the answer is about. */
  accessDirectionId?: string;
  nextUnitId?: string | null;
  units?: UnitArrival[];
  corridorAccess?: CorridorAccess;
  /** The passenger is at the last stop of the direction, where nobody can get on. */
  endsHere?: boolean;
}

export interface DemoAccessAnswer {
  runId?: string;
  direction?: Direction;
  corridorAccess?: CorridorAccess;
}

export interface HomeAnswers {
  flows?: NearbyFlows | null;
  approach?: ApproachAnswer | null;
  /**
   * Whether `approach` is old, or for another direction or place. Until the new answer arrives,
   * only its trayecto is shown.
   */
  isApproachFormer: boolean;
  ride?: RideRequest | null;
  /** False while it isn't known whether there is a ride. */
  isRideKnown: boolean;
  demo?: DemoAnswers;
}

export interface DemoAnswers {
  session: DemoSession;
  /** The vehicles that the app simulates itself, if the session has none. */
  localFleet?: TrackedUnit[];
  access?: DemoAccessAnswer | null;
}
