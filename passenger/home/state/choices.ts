import type { Coordinates } from '@/domain/coordinates';
import type { Comfort, Direction } from '@/domain/values';
import type { FoundSeats, QuickSelection } from '@/passenger/ride/quickParams';

import type { RouteChoices } from './shownRoute';

/** What was chosen longer ago was meant for another ride: the home stays open for days. */
export const CHOICE_MS = 2 * 3_600_000;

/** What the passenger has chosen at the home. */
export interface HomeChoices extends RouteChoices {
  /** Where the direction was chosen, and when. */
  chosenAt?: Coordinates;
  chosenSince?: number;
  /** The home itself chose the direction, since the other one ends where the passenger was. */
  hasTurned?: boolean;
  /** The vehicle that the passenger has tapped. */
  unitId?: string;
  /** The vehicle that a seat is being asked from. */
  quick?: QuickSelection;
  /** The vehicle that an alert has found, with its seats: for the next request alone. */
  foundSeats?: FoundSeats;
  isMapExpanded: boolean;
  /** The panel of the expanded map; until somebody says so, it is as the window's height allows. */
  isPanelOpen?: boolean;
  /** The filters of the expanded map. */
  sense: Direction | 'BOTH';
  comfort: Comfort | 'ANY';
}

export const FIRST_CHOICES: HomeChoices = { isMapExpanded: false, sense: 'BOTH', comfort: 'ANY' };
