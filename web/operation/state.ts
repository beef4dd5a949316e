import { subscribeWithSelector } from 'zustand/middleware';
import { createStore } from 'zustand/vanilla';

import { serviceNow } from '@/core/api/serviceTime';
import type { Reading } from '@/core/location/watchReadings';
import type { Claim } from '@/device/open-page/types';
import type { JourneyCandidate, RepositionGuidance, UnitOperation } from '@/domain/journeys';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import type { DriverProfile } from '@/driver/home/driverProfile';
import type { KnownBundle } from '@/driver/journey/journeyInterface';
import type { News } from '@/driver/journey/notices';
import type { WorkZone } from '@/driver/journey/workZones';
import { DEFAULT_OPERATION_ZOOM } from '@/driver/maps/geometry';

export interface WebState extends News {
  // What the workday starts with
  profile: DriverProfile | null;
  /** Whether there is a photo of the driver. */
  hasPhoto: boolean;
  trayectos: readonly Trayecto[];
  zones: readonly WorkZone[];
  unitId: string;
  routeId: string;
  zoneId: string;
  airConditioning: boolean;
  loading: boolean;

  // The service's last good answers
  operation: UnitOperation | null;
  candidates: readonly JourneyCandidate[];
  bundle: KnownBundle | null;
  guidance: RepositionGuidance | null;
  /** The workday that this browser has started with the unit. */
  sessionId: string | null;
  /** When the unit was last loaded, or 0 if it must be loaded again. */
  loadedAt: number;
  /**
   * When the last position that was sent was measured, or 0 if there is none or if the service
   * didn't accept it.
   */
  publishedAt: number;
  // What failed last time: loading the unit, loading its offers, or sending the position
  lookError: string;
  offersError: string;
  sendError: string;

  // The page
  focused: boolean;
  visible: boolean;
  online: boolean;
  claim: Claim | null;
  awake: boolean;
  fix: Reading | null;
  gpsError: string;
  /** Whether the driver wants the position even while the unit isn't working. */
  gpsRequested: boolean;

  // The map
  mapReady: boolean;
  /** Whether the map can turn with the unit. */
  mapTurns: boolean;
  follow: boolean;
  zoom: number;
  heading: number;

  // What the driver has chosen, and what the page shows
  autopilot: boolean;
  focusedOfferId: string;
  /** Whether an action is being sent to the service. */
  busy: boolean;
  /** Whether an action is being confirmed or sent. Nothing else may open over its question. */
  isActing: boolean;
  /** The result of the driver's last action. */
  message: string;
  /** What has just happened, starting with the oldest. Each is only shown for a moment. */
  announcements: readonly { words: string; offered: readonly string[] }[];
  expanded: boolean;
  controlsOpen: boolean;
  unpaidIsOpen: boolean;
}

export type WebStore = ReturnType<typeof createWebStore>;

/** Everything that belongs to one unit. */
export const OF_UNIT = {
  operation: null,
  journey: null,
  candidates: [],
  bundle: null,
  guidance: null,
  sessionId: null,
  loadedAt: 0,
  publishedAt: 0,
  lookError: '',
  offersError: '',
  sendError: '',
  focusedOfferId: '',
  follow: true,
  zoom: DEFAULT_OPERATION_ZOOM,
  paymentAlerts: [],
  selectedPassengerId: null,
  openedNotices: [],
  announcements: [],
} satisfies Partial<WebState>;

/** The state without offers. It is set as soon as the page can't act on them. */
export const NO_OFFERS = {
  candidates: [],
  bundle: null,
  guidance: null,
} satisfies Partial<WebState>;

export const createWebStore = (start: Partial<WebState>) =>
  createStore<WebState>()(
    subscribeWithSelector(() => ({
      ...OF_UNIT,
      profile: null,
      hasPhoto: false,
      trayectos: [],
      zones: [],
      unitId: '',
      routeId: '',
      zoneId: '',
      airConditioning: false,
      loading: true,
      focused: false,
      visible: true,
      online: true,
      claim: null,
      awake: false,
      fix: null,
      gpsError: '',
      gpsRequested: true,
      mapReady: false,
      mapTurns: false,
      heading: 0,
      autopilot: true,
      busy: false,
      isActing: false,
      message: '',
      expanded: false,
      controlsOpen: false,
      unpaidIsOpen: false,
      nowMs: serviceNow(),
      ...start,
    })),
  );
