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

  // The service's last good answers
  /** When they came, in the service's time. */
  readAt: number;
  /** Null until the first refresh has succeeded. */
  operation: UnitOperation | null;
  journey: OperationJourney | null;
  candidates: readonly JourneyCandidate[];
  bundle: KnownBundle | null;
  guidance: RepositionGuidance | null;
  /** Whether the last refresh failed to load passengers' requests. */
  requestsAreStale: boolean;
  loading: boolean;
  /**
   * Whether the unit isn't one of this driver's. An old notification may have led here, or one for
   * somebody else.
   */
  isForeign: boolean;

  // The phone
  online: boolean;
  /** Whether live updates are connected. */
  isLive: boolean;
  /** How many entries of the offline queue still have to be sent to the service. */
  pendingChanges: number;
  fix: OperationFix | null;
  /**
   * Whether the unit is driving, and not just for a moment. The screen then shows only what the
   * driver can read at a glance.
   */
  isDriving: boolean;
  /** The service's time, updated every second. */
  nowMs: number;

  // What the driver has chosen
  autopilot: boolean;
  autopilotIsKnown: boolean;
  /** The direction's name, until the journey provides it. */
  zoneName: string;
  selectedCandidateId: string | null;
  /** Requests whose card the driver has closed. */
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

  // What the screen shows
  busy: boolean;
  /** Whether an action at a stop is under way, from its first question on. */
  isAtStop: boolean;
  directionIsBusy: boolean;
  toast: Toast | null;
  question: Question | null;
  sheet: OperationSheet | null;
  waitIsOpen: boolean;
  capacityIsOpen: boolean;
  /**
   * Ids of requests to get off that have already opened by themselves, or that the driver has
   * dismissed.
   */
  openedNotices: readonly string[];
  paymentAlerts: readonly PaymentAlert[];
  summary: Partial<DaySummary> | null;
}

export type OperationStore = ReturnType<typeof createOperationStore>;

export const createOperationStore = (unitId: string, zoneName = '') =>
  createStore<OperationState>()(subscribeWithSelector(() => atFirst(unitId, zoneName)));

const atFirst = (unitId: string, zoneName: string): OperationState => ({
  unitId,
  readAt: 0,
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
