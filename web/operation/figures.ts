import { keepLast } from '@/core/tools/keepLast';
import { pointOf, TOWN_CENTER } from '@/domain/coordinates';
import { decodePoints, type Point } from '@/domain/geometry';
import type { JourneyCandidate, RepositionGuidance } from '@/domain/journeys';
import { trayectoSelectionPolicy } from '@/driver/dispatch/trayectos/coverage';
import { trayectoDirectionChoices } from '@/driver/dispatch/trayectos/directions';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import { isAtWork } from '@/driver/dispatch/unitStatus';
import { unitsOf } from '@/driver/home/driverProfile';
import {
  boardedPassengers,
  stopChangePassengers,
  stopNoticePassengers,
  waitingNotice,
} from '@/driver/journey/figures';
import { activePassenger } from '@/driver/journey/passengers';
import type { WorkZone } from '@/driver/journey/workZones';

import {
  canOperateWeb,
  isFresh,
  isSureFix,
  matchesWebSession,
  safeWebStop,
  validWebFix,
  visibleCandidates,
} from './rules';
import type { WebState } from './state';

/** What the page's components and actions derive from the state. */

const LEFT_MS = 2 * 60_000;

type Of<Keys extends keyof WebState> = Pick<WebState, Keys>;

// The unit

export const chosenUnit = ({ profile, unitId }: Of<'profile' | 'unitId'>) =>
  unitsOf(profile).find(({ id }) => id === unitId) ?? null;

type Unit = Of<'operation' | 'profile' | 'unitId'>;
export const isRunning = (state: Unit) => isAtWork(state.operation?.unit ?? chosenUnit(state));

/** Whether this browser started the unit's current workday. */
export const isOwned = ({ sessionId, operation }: Of<'sessionId' | 'operation'>) =>
  matchesWebSession(sessionId, operation?.session?.id);

export const isOnDuty = (state: Of<'sessionId' | 'operation'>) =>
  isOwned(state) && state.operation?.unit.status === 'ACTIVE';

type Passengers = { passengers: readonly Parameters<typeof activePassenger>[0][] } | null;
export const hasPassengers = (journey: Passengers) =>
  (journey?.passengers ?? []).some(activePassenger);

/**
 * Whether a workday from elsewhere seems abandoned: there are no passengers, and no position has
 * come for two minutes. Its driver may then end it here.
 */
export const isLeft = (
  state: Of<'sessionId' | 'operation' | 'nowMs'> & { journey: Passengers },
): boolean =>
  isAtWork(state.operation?.unit) &&
  !isOwned(state) &&
  !hasPassengers(state.journey) &&
  state.nowMs - Date.parse(state.operation?.gps.lastAt ?? '') > LEFT_MS;

/** Which of its five views the page shows. */
export function stageOf(state: WebState) {
  if (!isRunning(state)) return 'setup';
  if (!isOwned(state)) return 'foreign';
  if (state.operation?.unit.status === 'PAUSED') return 'paused';
  return state.journey ? 'journey' : 'missing';
}

// The page

/** Whether the lower panel is open. Only a journey lets the driver close it. */
export const isPanelOpen = (state: WebState) => state.expanded || stageOf(state) !== 'journey';

/**
 * Whether this page may act. It must be online and visible to the driver, and only one page may act
 * at a time.
 */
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
 * The result of the last action or, if there is none, a problem between the page and the service. A
 * problem disappears with its cause.
 */
export const messageShown = ({ message, lookError, sendError, offersError }: Said) =>
  message || lookError || sendError || offersError;

/**
 * What the driver should know first. Without a message, it is the reason why the page can't act.
 */
export const newsOf = (state: Said & Of<'claim' | 'gpsError'>) =>
  messageShown(state) || CLAIMS[state.claim ?? ''] || state.gpsError;

/** The position, if it is recent and accurate enough. */
export const goodFix = ({ focused, fix, nowMs }: Of<'focused' | 'fix' | 'nowMs'>) =>
  focused && validWebFix(fix, nowMs) ? fix : null;

export const isLive = (state: WebState) => isOnDuty(state) && state.journey?.status === 'ACTIVE';

/** Whether everything is ready for taking passengers. */
export const isOperable = (state: WebState) =>
  state.focused &&
  state.mapReady &&
  isLive(state) &&
  canOperateWeb({ ...state, locked: state.claim === 'held', owned: isOwned(state) }, state.nowMs);

/** Whether the journey is active and the service can be reached. */
export const isConnected = (state: WebState) => isLive(state) && state.focused && state.online;

/** Whether the driver may deal with passengers, because the unit stands still. */
export const canAct = (state: WebState) =>
  isLive(state) && isInControl(state) && !state.busy && safeWebStop(state.fix, state.nowMs);

/** Whether the unit certainly moves. */
export const isDriving = ({ fix, nowMs }: Of<'fix' | 'nowMs'>) =>
  isSureFix(fix, nowMs) && !safeWebStop(fix, nowMs);

// Passengers

/** The passenger who wants to get off next. */
export const topNotice = (state: Of<'journey'>) => stopNoticePassengers(state)[0] ?? null;

/**
 * A passenger who seems to have got off. Until the driver has said so, the journey can't turn, and
 * nobody on the way back is offered. While there is a next stop, its button needs the room.
 */
export const passengerToCheck = ({ journey }: Of<'journey'>) =>
  (!journey?.nextStop &&
    boardedPassengers({ journey }).find(
      ({ dropoffVerification: signals }) => signals?.reportedAt || signals?.suggestedAt,
    )) ||
  null;

/** Whether a passenger aboard wants another drop-off, and this concerns the driver. */
export const hasStopChange = (state: WebState) =>
  stageOf(state) === 'journey' && stopChangePassengers(state).length > 0;

const NONE: readonly JourneyCandidate[] = [];

export const offersOf = (state: WebState): readonly JourneyCandidate[] =>
  isOperable(state) && !state.journey?.manualFull
    ? visibleCandidates(state.candidates, state.nowMs).filter(
        ({ pickup }) => Number.isFinite(pickup?.lat) && Number.isFinite(pickup?.lng),
      )
    : NONE;

/**
 * Whether the driver can deal with messages about passengers, because the unit stands still and
 * nothing else covers the page.
 */
export const mayRead = (state: WebState) => canAct(state) && !state.unpaidIsOpen && !state.isActing;

/** The payment to show to the driver now, if any. */
export const alertToRead = (state: WebState) =>
  mayRead(state) && !state.selectedPassengerId && !waitingNotice(state)
    ? (state.paymentAlerts[0] ?? null)
    : null;

/** Whether the service still waits for an answer to this recommendation. */
export const isOffered = ({ status, batchId, expiresAt }: RepositionGuidance, now: number) =>
  status === 'OFFERED' && Boolean(batchId) && (!expiresAt || Date.parse(expiresAt) > now);

export const offeredGuidance = (state: WebState) =>
  state.guidance && isOffered(state.guidance, state.nowMs) && isOperable(state)
    ? state.guidance
    : null;

// The route

export const chosenTrayecto = ({ trayectos, routeId }: Of<'trayectos' | 'routeId'>) =>
  trayectos.find(({ id }) => id === routeId) ?? null;

const choicesOf = keepLast((trayecto: Trayecto | null, zones: readonly WorkZone[]) =>
  trayectoDirectionChoices(trayecto, zones),
);
type Way = Of<'trayectos' | 'routeId' | 'zones' | 'zoneId'>;
export const directionChoices = (state: Way) => choicesOf(chosenTrayecto(state), state.zones);

export const chosenDirection = (state: Way) =>
  directionChoices(state).find(({ zone }) => zone && zone.id === state.zoneId) ?? null;

const policyOf = keepLast(trayectoSelectionPolicy);
export const isTrayectoAllowed = (state: Way) =>
  policyOf(chosenTrayecto(state), state.trayectos, state.zones).allowed;

const officialLine = keepLast((polyline: string) => decodePoints(polyline));
const plannedLine = keepLast((polylines: string) =>
  polylines ? polylines.split('\n').flatMap(decodePoints) : [],
);
const NO_LINE: readonly Point[] = [];

/**
 * The trayecto to show. A unit keeps that of its last workday, so the chosen one is shown while the
 * next workday is being prepared.
 */
export const shownTrayecto = (state: Way & Unit) =>
  (isRunning(state) && state.operation?.unit.route) || chosenTrayecto(state);

/** The line of the trayecto that is shown. */
export const routePoints = (state: Way & Unit): readonly Point[] =>
  officialLine(shownTrayecto(state)?.polyline ?? '');

/** The route that the unit should take now. */
export function journeyPath({ journey }: Of<'journey'>): readonly Point[] {
  if (!journey) return NO_LINE;
  const { routePolyline, navigationPlan, plannedSegments } = journey;
  const whole = navigationPlan ? NO_LINE : wholeLine(routePolyline ?? '');
  if (whole.length > 1) return whole;
  return plannedLine(plannedSegments.map(({ polyline }) => polyline).join('\n'));
}
const wholeLine = keepLast((polyline: string) => decodePoints(polyline));

/**
 * The centre of the map: the unit's position from this browser or from the service, or else the
 * start of its trayecto.
 */
export function mapCenter(state: WebState): Point {
  const fix = goodFix(state);
  if (fix) return fix;
  const { lat, lng } = state.operation?.unit ?? chosenUnit(state) ?? {};
  if (lat != null && lng != null) return { lat, lng };
  return routePoints(state)[0] ?? pointOf(TOWN_CENTER);
}

// The start

/** What is still missing before the workday can start. */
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
