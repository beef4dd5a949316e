import type { ComponentType, ReactNode } from 'react';

/** The parts of the navigation SDK's controller that reach beyond its map view; each may be missing. */
export interface NavigationController {
  stopGuidance?(): Promise<unknown>;
  clearDestinations?(): Promise<unknown>;
  setBackgroundLocationUpdatesEnabled?(enabled: boolean): unknown;
  stopUpdatingLocation?(): Promise<unknown>;
}

export interface NavigationTerms {
  title: string;
  companyName: string;
  backgroundColor: string;
  titleColor: string;
}

export interface Navigation {
  /**
   * Stands above every screen that may show turn-by-turn guidance. A session outlives the removal of
   * the app from the recent ones. `onController` is told the controller whenever there is a new one,
   * and null when it is gone.
   */
  Provider: ComponentType<{
    terms: NavigationTerms;
    onController: (controller: NavigationController | null) => void;
    children: ReactNode;
  }>;
}
