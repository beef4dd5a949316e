import type { CorridorAccess, PublishedRoute, TrackedUnit, UnitArrival } from '@/domain/corridors';
import type { DemoSession, RideRequest } from '@/domain/rides';
import type { Direction } from '@/domain/values';

/** What the home reads of the service's answers. Each field may be missing. */

export interface NearbyFlows {
  /** Every vehicle in sight. The vehicles of the flows count only when there are none here. */
  units?: TrackedUnit[];
  flows?: NearbyFlow[];
  /** The nearest route, when the passenger is near enough to use it. */
  compatibleRoute?: Pick<PublishedRoute, 'id' | 'color' | 'polyline'>;
}

export interface NearbyFlow {
  id: string;
  isNearby?: boolean;
  route?: PublishedRoute;
  units?: TrackedUnit[];
}

/** How the vehicles of one direction come to the passenger, and the passenger to their way. */
export interface ApproachAnswer {
  route?: PublishedRoute;
  /** The published direction that the answer speaks of. */
  accessDirectionId?: string;
  nextUnitId?: string | null;
  units?: UnitArrival[];
  corridorAccess?: CorridorAccess;
  /** The passenger stands at its last stop: nobody gets on there. */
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
  /** Whether `approach` is old or for another direction: it is shown until the new answer is there. */
  isApproachFormer: boolean;
  ride?: RideRequest | null;
  /** False while nobody can tell whether there is a ride. */
  isRideKnown: boolean;
  demo?: DemoAnswers;
}

export interface DemoAnswers {
  session: DemoSession;
  /** The vehicles that the app simulates itself, for a run that brings none. */
  localFleet?: TrackedUnit[];
  access?: DemoAccessAnswer | null;
}
