import type { Coordinates } from '@/domain/coordinates';
import type { Comfort, Direction } from '@/domain/values';
import type { FoundSeats, QuickSelection } from '@/passenger/ride/quickParams';

import type { RouteChoices } from './shownRoute';

/**
 * How long a choice counts. The home stays open for days, so an older one was meant for another
 * ride.
 */
export const CHOICE_MS = 2 * 3_600_000;

/** What the passenger has chosen at the home. */
export interface HomeChoices extends RouteChoices {
  /** Where the direction was chosen, and when. */
  chosenAt?: Coordinates;
  chosenSince?: number;
  /**
   * Whether the home chose the direction itself, because the other one ended where the passenger
   * was.
   */
  hasTurned?: boolean;
  /** The vehicle that the passenger has tapped. */
  unitId?: string;
  /** The vehicle in which a seat is being requested. */
  quick?: QuickSelection;
  /**
   * The vehicle that an alert has found, and how many seats it was for. Only for the next request.
   */
  foundSeats?: FoundSeats;
  isMapExpanded: boolean;
  /**
   * Whether the expanded map's panel is open. Undefined until the passenger opens or closes it.
   * Until then, the height of the window decides.
   */
  isPanelOpen?: boolean;
  /** The filters of the expanded map. */
  sense: Direction | 'BOTH';
  comfort: Comfort | 'ANY';
}

export const FIRST_CHOICES: HomeChoices = { isMapExpanded: false, sense: 'BOTH', comfort: 'ANY' };
