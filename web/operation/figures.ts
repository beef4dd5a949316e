import { keepLast } from '@/core/tools/keepLast';
import { decodePoints, type Point } from '@/domain/geometry';
import type { JourneyCandidate, RepositionGuidance } from '@/domain/journeys';
import { trayectoSelectionPolicy } from '@/driver/dispatch/trayectos/coverage';
import { trayectoDirectionChoices } from '@/driver/dispatch/trayectos/directions';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import { isAtWork } from '@/driver/dispatch/unitStatus';
import { unitsOf } from '@/driver/home/driverProfile';
import {
  stopChangePassengers,
  stopNoticePassengers,
  waitingNotice,
} from '@/driver/journey/figures';
import { activePassenger } from '@/driver/journey/passengers';
import { pickupWaitRemainingSeconds } from '@/driver/journey/stopRules';
import type { WorkZone } from '@/driver/journey/workZones';

import {
  canOperateWeb,
  isFresh,
  matchesWebSession,
  safeWebStop,
  validWebFix,
  visibleCandidates,
} from './rules';
import type { WebState } from './state';

/** What the page's parts and its actions read off the state. */

const LEFT_MS = 2 * 60_000;

type Of<Keys extends keyof WebState> = Pick<WebState, Keys>;

// The unit

export const usableUnits = ({ profile }: Of<'profile'>) =>
  unitsOf(profile).filter(({ status }) => status !== 'PENDING' && status !== 'BLOCKED');

export const chosenUnit = ({ profile, unitId }: Of<'profile' | 'unitId'>) =>
  unitsOf(profile).find(({ id }) => id === unitId) ?? null;

type Unit = Of<'operation' | 'profile' | 'unitId'>;
export const isRunning = (state: Unit) => isAtWork(state.operation?.unit ?? chosenUnit(state));

/** This browser has started the day that the unit is in. */
export const isOwned = ({ sessionId, operation }: Of<'sessionId' | 'operation'>) =>
  matchesWebSession(sessionId, operation?.session?.id);

export const isOnDuty = (state: Of<'sessionId' | 'operation'>) =>
  isOwned(state) && state.operation?.unit.status === 'ACTIVE';

type Passengers = { passengers: readonly Parameters<typeof activePassenger>[0][] } | null;
export const hasPassengers = (journey: Passengers) =>
  (journey?.passengers ?? []).some(activePassenger);

/** Somebody else's day that nobody drives any more, and nobody waits for: its driver may end it here. */
export const isLeft = (
  state: Of<'sessionId' | 'operation' | 'nowMs'> & { journey: Passengers },
): boolean =>
  isAtWork(state.operation?.unit) &&
  !isOwned(state) &&
  !hasPassengers(state.journey) &&
  state.nowMs - Date.parse(state.operation?.gps.lastAt ?? '') > LEFT_MS;

/** Which of its five faces the page shows. */
export function stageOf(state: WebState) {
  if (!isRunning(state)) return 'setup';
  if (!isOwned(state)) return 'foreign';
  if (state.operation?.unit.status === 'PAUSED') return 'paused';
  return state.journey ? 'journey' : 'missing';
}

// The page

/** Only the page that the driver sees may do anything, and only one of them. */
export const isInControl = ({
  focused,
  claim,
  visible,
  online,
}: Of<'focused' | 'claim' | 'visible' | 'online'>) =>
  focused && claim === 'held' && visible && online;

const CLAIMS: Record<string, string> = {
  unsupported:
    'Este navegador no permite bloquear jornadas duplicadas. Usa una versión reciente de Chrome o Safari.',
  taken:
    'Otra pestaña tiene el control. Cierra esa pestaña; KELTO volverá a intentar automáticamente.',
  failed: 'No se pudo obtener el control de esta pestaña.',
};

type Said = Of<'message' | 'lookError' | 'sendError' | 'offersError'>;

/**
 * What became of the last deed, or else what goes wrong between page and service: that disappears with its
 * cause.
 */
export const messageShown = ({ message, lookError, sendError, offersError }: Said) =>
  message || lookError || sendError || offersError;

/** What the driver should know first; without a message it is what keeps the page from acting. */
export const newsOf = (state: Said & Of<'claim' | 'gpsError'>) =>
  messageShown(state) || CLAIMS[state.claim ?? ''] || state.gpsError;

/** The position, as long as it is recent and exact enough. */
export const goodFix = ({ focused, fix, nowMs }: Of<'focused' | 'fix' | 'nowMs'>) =>
  focused && validWebFix(fix, nowMs) ? fix : null;

const isLive = (state: WebState) => isOnDuty(state) && state.journey?.status === 'ACTIVE';

/** All is there to take on passengers. */
export const isOperable = (state: WebState) =>
  state.focused &&
  state.mapReady &&
  isLive(state) &&
  canOperateWeb({ ...state, locked: state.claim === 'held', owned: isOwned(state) }, state.nowMs);

/** The journey goes on, and the service can be told. */
export const isConnected = (state: WebState) => isLive(state) && state.focused && state.online;

/** The unit stands: the driver may deal with passengers. */
export const canAct = (state: WebState) =>
  isLive(state) && isInControl(state) && !state.busy && safeWebStop(state.fix, state.nowMs);

// Passengers

/** Who gets off next. */
export const topNotice = (state: Of<'journey'>) => stopNoticePassengers(state)[0] ?? null;

/** A passenger aboard would like to get off elsewhere, and the driver has to know of it. */
export const hasStopChange = (state: WebState) =>
  stageOf(state) === 'journey' && stopChangePassengers(state).length > 0;

const NONE: readonly JourneyCandidate[] = [];

export const offersOf = (state: WebState): readonly JourneyCandidate[] =>
  isOperable(state) && !state.journey?.manualFull
    ? visibleCandidates(state.candidates, state.nowMs).filter(
        ({ pickup }) => Number.isFinite(pickup?.lat) && Number.isFinite(pickup?.lng),
      )
    : NONE;

export const pickupWait = ({ journey, nowMs }: Of<'journey' | 'nowMs'>) =>
  journey?.nextStop ? pickupWaitRemainingSeconds(journey.nextStop, nowMs) : null;

/** The driver can deal with news of a passenger: nothing else lies over the page. */
export const mayRead = (state: WebState) => canAct(state) && !state.unpaidIsOpen && !state.isActing;

/** The payment that the driver may read now. */
export const alertToRead = (state: WebState) =>
  mayRead(state) && !state.selectedPassengerId && !waitingNotice(state)
    ? (state.paymentAlerts[0] ?? null)
    : null;

/** The service proposes this direction, and still waits for an answer. */
export const isOffered = ({ status, batchId, expiresAt }: RepositionGuidance, now: number) =>
  status === 'OFFERED' && Boolean(batchId) && (!expiresAt || Date.parse(expiresAt) > now);

export const offeredGuidance = (state: WebState) =>
  state.guidance && isOffered(state.guidance, state.nowMs) && isOperable(state)
    ? state.guidance
    : null;

// The way

export const chosenTrayecto = ({ trayectos, routeId }: Of<'trayectos' | 'routeId'>) =>
  trayectos.find(({ id }) => id === routeId) ?? null;

const choicesOf = keepLast((trayecto: Trayecto | null, zones: readonly WorkZone[]) =>
  trayectoDirectionChoices(trayecto, zones),
);
type Way = Of<'trayectos' | 'routeId' | 'zones' | 'zoneId'>;
export const directionChoices = (state: Way) => choicesOf(chosenTrayecto(state), state.zones);

export const chosenDirection = (state: Way) =>
  directionChoices(state).find(({ zone }) => zone && zone.id === state.zoneId) ?? null;

/** Other ways that the running journey could take. */
export const directionChangesOf = ({
  zones,
  journey,
  operation,
}: Of<'zones' | 'journey' | 'operation'>) =>
  zones.filter(
    (zone) =>
      zone.remote &&
      Boolean(zone.authorizedDirection && journey?.corridorId) &&
      zone.authorizedRouteId === operation?.unit.route?.id &&
      zone.corridorId === journey?.corridorId &&
      zone.id !== journey?.workZone?.id,
  );

const policyOf = keepLast(trayectoSelectionPolicy);
export const isTrayectoAllowed = (state: Way) =>
  policyOf(chosenTrayecto(state), state.trayectos, state.zones).allowed;

const officialLine = keepLast((polyline: string) => decodePoints(polyline));
const plannedLine = keepLast((polylines: string) =>
  polylines ? polylines.split('\n').flatMap(decodePoints) : [],
);
const NO_LINE: readonly Point[] = [];

/** A unit keeps the line of its last day: while the next one is prepared the chosen one counts. */
export const shownTrayecto = (state: Way & Unit) =>
  (isRunning(state) && state.operation?.unit.route) || chosenTrayecto(state);

/** The trayecto as it is drawn. */
export const routePoints = (state: Way & Unit): readonly Point[] =>
  officialLine(shownTrayecto(state)?.polyline ?? '');

/** The way that the unit is to drive now. */
export function journeyPath({ journey }: Of<'journey'>): readonly Point[] {
  if (!journey) return NO_LINE;
  const { routePolyline, navigationPlan, plannedSegments } = journey;
  const whole = navigationPlan ? NO_LINE : wholeLine(routePolyline ?? '');
  if (whole.length > 1) return whole;
  return plannedLine(plannedSegments.map(({ polyline }) => polyline).join('\n'));
}
const wholeLine = keepLast((polyline: string) => decodePoints(polyline));

/** Where the map looks: the unit as this browser or the service sees it, else its trayecto. */
export function mapCenter(state: WebState): Point {
  const fix = goodFix(state);
  if (fix) return fix;
  const { lat, lng } = state.operation?.unit ?? chosenUnit(state) ?? {};
  if (lat != null && lng != null) return { lat, lng };
  return routePoints(state)[0] ?? { lat: 9.75, lng: -63.18 };
}

// The start

/** What is still missing before a day can begin. */
export function requirementsOf(state: WebState): string[] {
  const { loadedAt, nowMs, operation } = state;
  const met: [boolean, string][] = [
    [state.claim === 'held', 'Control de pestaña pendiente'],
    [chosenUnit(state) !== null, 'Unidad no autorizada'],
    [state.hasPhoto, 'Agrega una foto de perfil antes de iniciar'],
    [chosenTrayecto(state) !== null, 'Selecciona un trayecto habilitado'],
    [chosenDirection(state) !== null, 'Selecciona sentido con zona operativa'],
    [isTrayectoAllowed(state), 'Cobertura prioritaria de otro trayecto'],
    [goodFix(state) !== null, 'Esperando permiso GPS y precisión de 100 m o mejor'],
    [state.mapReady, 'Esperando mapa Google Maps'],
    [operation !== null && isFresh(loadedAt, nowMs), 'Esperando estado confirmado de la unidad'],
    [state.online && state.visible, 'Abre KELTO y conecta internet'],
  ];
  return met.filter(([isMet]) => !isMet).map(([, text]) => text);
}
