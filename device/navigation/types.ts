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

/**
 * Phones and versions of the navigator use different names for these fields, so any of them may be
 * missing.
 */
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
  /** Called when the route to the destination has changed. */
  onRouteChanged: () => void;
  onTurnByTurn: (event: TurnByTurn | readonly TurnByTurn[]) => void;
  onArrival: (waypoint: Point | null) => void;
}

/**
 * The navigation SDK's controller. The first four calls end a session; some phones lack one of
 * them.
 */
export interface NavigationController {
  stopGuidance?(): Promise<unknown>;
  clearDestinations?(): Promise<unknown>;
  setBackgroundLocationUpdatesEnabled?(enabled: boolean): unknown;
  stopUpdatingLocation?(): Promise<unknown>;

  /** Only one listener can be registered at a time. */
  listen(listener: NavigationListener): () => void;
  areTermsAccepted(): Promise<boolean>;
  /** Resolves to whether the user agrees. */
  showTerms(): Promise<boolean>;
  /** Resolves to "ok", or to the reason why the session didn't begin. */
  begin(): Promise<string>;
  startUpdatingLocation(): Promise<unknown>;
  /** Resolves to "OK", or to the reason why there is no route. */
  setDestination(waypoint: { title: string; position: Point }): Promise<string>;
  startGuidance(): Promise<unknown>;
  /** The line of the route to each destination. */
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
   * Wraps every screen that may show turn-by-turn guidance. A session continues when the user
   * removes the app from the list of recent ones. `onController` gets each new controller, and null
   * when it is gone.
   */
  Provider: ComponentType<{
    terms: NavigationTerms;
    onController: (controller: NavigationController | null) => void;
    children: ReactNode;
  }>;
}
