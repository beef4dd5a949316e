import { subscribeWithSelector } from 'zustand/middleware';
import { createStore } from 'zustand/vanilla';

import { serviceNow } from '@/core/api/serviceTime';
import type { Reading } from '@/core/location/watchReadings';
import type {
  DaySummary,
  JourneyCandidate,
  RepositionGuidance,
  UnitOperation,
} from '@/domain/journeys';
import type { IncidentType } from '@/domain/units';
import type { KnownBundle } from '@/driver/journey/journeyInterface';
import type { PaymentAlert } from '@/driver/journey/notices';
import type { OperationJourney } from '@/driver/journey/readJourney';
import type { WorkZone } from '@/driver/journey/workZones';

import type { Toast } from './toast';

/** Where the phone is, as the driver's screen judges it. */
export type OperationFix = Reading;

export interface Question {
  title: string;
  message: string;
  confirmText: string;
  destructive?: boolean;
}

export type OperationSheet = 'stops' | 'tools' | 'direction' | 'incident' | 'unpaid';

export interface OperationState {
  unitId: string;

  // The last good answers
  /** Null until the first refresh has succeeded. */
  operation: UnitOperation | null;
  journey: OperationJourney | null;
  candidates: readonly JourneyCandidate[];
  bundle: KnownBundle | null;
  guidance: RepositionGuidance | null;
  /** The last refresh could not read what passengers ask for. */
  requestsAreStale: boolean;
  loading: boolean;
  /** Not a unit of this driver: an old notice led here, or one for somebody else. */
  isForeign: boolean;

  // The phone
  online: boolean;
  /** The service tells of changes by itself. */
  isLive: boolean;
  /** What the driver did without connection, not yet told to the service. */
  pendingChanges: number;
  fix: OperationFix | null;
  /** The unit drives, and not only for a moment: the screen then shows only what a glance can take in. */
  isDriving: boolean;
  /** The service's time, renewed every second. */
  nowMs: number;

  // What the driver chose
  autopilot: boolean;
  autopilotIsKnown: boolean;
  /** The direction's name until the journey names it. */
  zoneName: string;
  selectedCandidateId: string | null;
  /** Requests whose card the driver has put away. */
  closedOffers: readonly string[];
  offerSheetId: string | null;
  selectedPassengerId: string | null;
  /** The request whose cash is being confirmed. */
  payingId: string | null;
  incidentType: IncidentType;
  incidentNote: string;
  directionChoices: readonly WorkZone[];
  directionsAreLoading: boolean;
  chosenDirection: WorkZone | null;

  // What shows
  busy: boolean;
  /** Something is done at a stop, from the first question on. */
  isAtStop: boolean;
  directionIsBusy: boolean;
  toast: Toast | null;
  question: Question | null;
  sheet: OperationSheet | null;
  waitIsOpen: boolean;
  capacityIsOpen: boolean;
  /** Stop notices that have come up by themselves, or that the driver has put away. */
  openedNotices: readonly string[];
  paymentAlerts: readonly PaymentAlert[];
  summary: Partial<DaySummary> | null;
}

export type OperationStore = ReturnType<typeof createOperationStore>;

export const createOperationStore = (unitId: string, zoneName = '') =>
  createStore<OperationState>()(subscribeWithSelector(() => atFirst(unitId, zoneName)));

const atFirst = (unitId: string, zoneName: string): OperationState => ({
  unitId,
  operation: null,
  journey: null,
  candidates: [],
  bundle: null,
  guidance: null,
  requestsAreStale: false,
  loading: true,
  isForeign: false,
  online: true,
  isLive: false,
  pendingChanges: 0,
  fix: null,
  isDriving: false,
  nowMs: serviceNow(),
  autopilot: true,
  autopilotIsKnown: false,
  zoneName,
  selectedCandidateId: null,
  closedOffers: [],
  offerSheetId: null,
  selectedPassengerId: null,
  payingId: null,
  incidentType: 'TRAFFIC',
  incidentNote: '',
  directionChoices: [],
  directionsAreLoading: false,
  chosenDirection: null,
  busy: false,
  isAtStop: false,
  directionIsBusy: false,
  toast: null,
  question: null,
  sheet: null,
  waitIsOpen: false,
  capacityIsOpen: false,
  openedNotices: [],
  paymentAlerts: [],
  summary: null,
});
