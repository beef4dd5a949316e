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
  // What the day begins with
  profile: DriverProfile | null;
  /** The signed-in account has a photo of its own. */
  hasPhoto: boolean;
  trayectos: readonly Trayecto[];
  zones: readonly WorkZone[];
  unitId: string;
  routeId: string;
  zoneId: string;
  airConditioning: boolean;
  loading: boolean;

  // The last good answers
  operation: UnitOperation | null;
  candidates: readonly JourneyCandidate[];
  bundle: KnownBundle | null;
  guidance: RepositionGuidance | null;
  /** The day that this browser has started with the unit. */
  sessionId: string | null;
  /** When the unit was last read; 0 when that is to be done anew. */
  loadedAt: number;
  /** When the last position was measured that the service took; 0 for none. */
  publishedAt: number;
  // What went wrong with the last look at the unit, at its offers, and with the last position sent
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
  /** The driver wants the position also while the unit rests. */
  gpsRequested: boolean;

  // The map
  mapReady: boolean;
  /** The map can turn to where the unit drives. */
  mapTurns: boolean;
  follow: boolean;
  zoom: number;
  heading: number;

  // What the driver chose, and what shows
  autopilot: boolean;
  focusedOfferId: string;
  /** A deed is on its way to the service. */
  busy: boolean;
  /** A deed is being asked about or sent: nothing else may come up over its question. */
  isActing: boolean;
  /** What became of the driver's last deed. */
  message: string;
  expanded: boolean;
  controlsOpen: boolean;
  unpaidIsOpen: boolean;
}

export type WebStore = ReturnType<typeof createWebStore>;

/** All that belongs to one unit. */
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
} satisfies Partial<WebState>;

/** What the service offers: it goes as soon as the page can't act on it. */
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
