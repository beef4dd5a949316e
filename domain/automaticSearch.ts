import type { Comfort, Ms } from './values';

/** A search for any vehicle of a route, which goes on while the passenger looks at the home. */
export interface AutomaticSearchState {
  routeId: string;
  routeName: string;
  directions: string; // the offered directions, as JSON
  targetZoneId: string;
  seats: number;
  comfort: Comfort | 'ANY';
  payment: string; // '': not chosen yet
  demoRunId: string; // '': a real search
  excludeUnitId: string; // '': none
  expiresAt: Ms;
}

/** What the screen of the automatic request needs to go on with the same search. */
export const automaticSearchParams = ({ expiresAt: _ends, ...search }: AutomaticSearchState) => ({
  ...search,
  seats: String(search.seats),
  payment: search.payment || '',
});
