import type { Settings } from '../settings';

/** What the town does by itself. The developer may change it until the next start. */
export interface TownLife {
  /** The bank, the staff and the reviewers of applications answer by themselves. */
  isOn: boolean;
  /** Simulated vehicles drive and take rides. */
  drivers: boolean;
  /** Simulated passengers ask real drivers for rides. */
  passengers: boolean;
  /** How many times faster than usual the vehicles drive and the people act. */
  speed: number;
  vehicles: number;
}

type SimSettings = Pick<Settings, 'sim' | 'simSpeed' | 'simVehicles'>;

export const townLife = ({ sim, simSpeed, simVehicles }: SimSettings): TownLife => ({
  isOn: sim,
  drivers: sim,
  passengers: sim,
  speed: simSpeed,
  vehicles: simVehicles,
});

/**
 * Metres per second on the town's main roads, for simulated vehicles, navigation and ride plans.
 * The arrival of a real vehicle is estimated with the pace that `tracking/pace.ts` has learned.
 */
export const townPace = ({ speed }: TownLife): number => 10 * speed;

/** How long a simulated person takes for something, at the town's speed. */
export const waitMs = ({ speed }: TownLife, seconds: number): number => (seconds * 1000) / speed;
