import type { ComponentType, ReactNode } from 'react';

import type { Coordinates } from '@/domain/coordinates';
import type { Point } from '@/domain/geometry';

export interface NavigatorPosition extends Coordinates {
  /** Degrees clockwise from north. */
  heading?: number;
  /** Metres per second. */
  speed?: number;
  /** Metres. */
  accuracy?: number;
  timeMs: number;
}

/** Phones and versions of the navigator name their parts differently: each may be missing. */
export interface TurnStep {
  fullInstructionText?: string;
  fullInstructions?: string;
  instruction?: string;
  fullRoadName?: string;
  simpleRoadName?: string;
  roadName?: string;
  distanceFromPrevStepMeters?: number;
  distanceMeters?: number;
  distance?: number;
  isCurrent?: boolean;
}

export interface TurnByTurn {
  navInfo?: TurnByTurn;
  currentStep?: TurnStep;
  remainingSteps?: TurnStep[];
  getRemainingSteps?: TurnStep[];
  steps?: TurnStep[];
  distanceToCurrentStepMeters?: number;
  distanceToCurrentStep?: number;
}

export interface NavigationListener {
  onPosition: (position: NavigatorPosition) => void;
  onReady: () => void;
  /** Another way than before leads to the destination. */
  onRouteChanged: () => void;
  onTurnByTurn: (event: TurnByTurn | readonly TurnByTurn[]) => void;
  onArrival: (waypoint: Point | null) => void;
}

/** The navigation SDK's controller. The first four calls end a session; some phones lack one of them. */
export interface NavigationController {
  stopGuidance?(): Promise<unknown>;
  clearDestinations?(): Promise<unknown>;
  setBackgroundLocationUpdatesEnabled?(enabled: boolean): unknown;
  stopUpdatingLocation?(): Promise<unknown>;

  /** Only one can listen at a time. */
  listen(listener: NavigationListener): () => void;
  areTermsAccepted(): Promise<boolean>;
  /** Whether the user agrees. */
  showTerms(): Promise<boolean>;
  /** "ok", or why not. */
  begin(): Promise<string>;
  startUpdatingLocation(): Promise<unknown>;
  /** "OK", or why there is no way. */
  setDestination(waypoint: { title: string; position: Point }): Promise<string>;
  startGuidance(): Promise<unknown>;
  /** The way to each destination. */
  routes(): Promise<Point[][]>;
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
