import { createStore } from 'zustand/vanilla';

import { pause } from '@/core/tools/pause';
import { messageOf } from '@/core/tools/useAction';
import { location } from '@/device/location';
import type { GuidanceController } from '@/device/navigation-map/types';
import type {
  NavigationController,
  NavigationListener,
  NavigatorPosition,
} from '@/device/navigation/types';
import type { Point } from '@/domain/geometry';
import { validDriverPoint } from '@/driver/maps/geometry';

import { type Leg, realStopArrival, routeConforms } from './conformance';
import { type GuidanceBanner, guidanceFromTurnByTurn, says, VERIFYING } from './guidanceTexts';
import { createQueue } from './queue';
import { isUsableAccuracy } from './visualFrame';

const FRESH_MS = 12_000;
const FOLLOW_LINE = 'Sigue el trayecto autorizado';
const CHECKING = 'shield-checkmark-outline';
const WARNING = 'warning-outline';

/** The navigator's status when it can't reach its service. */
const NO_CONNECTION = 'networkError';
const AGAIN_MS = 5000;
const isOk = (status: string) => status.toLowerCase() === 'ok';
const cannotBegin = (status: string) => `Google Navigation no pudo iniciar (${status}).`;

export interface GuidanceState {
  /**
   * Whether the map may show the phone's position. Without the permission, that would crash the
   * app.
   */
  mayLocate: boolean;
  /** Whether the navigator's session is running. */
  ready: boolean;
  /** Whether the navigator has reported any position. */
  positionSeen: boolean;
  position: NavigatorPosition | null;
  /**
   * Whether the route was refused. The driver then follows the authorised line without guidance.
   */
  refused: boolean;
  banner: GuidanceBanner | null;
  retries: number;
  /**
   * Grows with each new route, because the navigator may have removed what was drawn on its map.
   */
  routeEpoch: number;
}

/** The screen's current values and callbacks. */
export interface GuidanceInputs {
  plan: Leg | null;
  live: Point | null;
  /**
   * Called when guidance can't start, because the driver must do something first or there is no
   * connection.
   */
  onNavigationError: (text: string) => void;
  /** Called when guidance has started after all. */
  onNavigationReady: () => void;
  /**
   * Called when there is no allowed route for a new plan. The banner also says so, until a route is
   * accepted. If the navigator changes the route later and that one is refused, only the banner
   * says so.
   */
  onWayRefused: (text: string) => void;
  onNavigationArrival: (stopId: string) => void;
}

export type Guidance = ReturnType<typeof createGuidance>;

/** Guides the driver, but only along routes that the service allows. */
export function createGuidance(latest: () => GuidanceInputs) {
  const store = createStore<GuidanceState>(() => ({
    mayLocate: false,
    ready: false,
    positionSeen: false,
    position: null,
    refused: false,
    banner: null,
    retries: 0,
    routeEpoch: 0,
  }));
  const { getState, setState } = store;
  const enqueue = createQueue();
  /** The id of the navigator's current plan: "" for none, null if it isn't known. */
  let appliedId: string | null = null;
  let guided: Leg | null = null;
  let isVerified = false;
  let isApplying = false;
  let isTurnSeen = false;
  /**
   * The turn that was announced while the route was being checked. While the vehicle stands still,
   * the navigator doesn't repeat it.
   */
  let heard: GuidanceBanner | null = null;

  const newRoute = () => setState({ routeEpoch: getState().routeEpoch + 1 });
  const isGuidedNow = () => guided !== null && guided.id === latest().plan?.id;

  async function verifyRoute(controller: NavigationController, plan: Leg): Promise<boolean> {
    const routes = await controller.routes();
    return routes.length === 1 && routeConforms(plan, routes[0], latest().live);
  }

  async function drop(controller: NavigationController): Promise<void> {
    for (const step of ['stopGuidance', 'clearDestinations'] as const) {
      // This usually fails because there was nothing to end.
      await controller[step]?.().catch(() => undefined);
    }
  }

  /** Starts the navigator's session and listens to it. */
  function start(controller: NavigationController): () => void {
    let isWanted = true;
    const isCurrent = () => isWanted;
    const leave = controller.listen(listener(controller, isCurrent));
    begin(controller, isCurrent).catch((error: unknown) => {
      if (isWanted) {
        latest().onNavigationError(messageOf(error, 'No pudimos iniciar Google Navigation.'));
      }
    });
    return () => {
      isWanted = false;
      leave();
    };
  }

  async function begin(controller: NavigationController, isCurrent: () => boolean) {
    const { granted } = await location.requestForegroundPermission();
    if (!isCurrent()) return;
    if (!granted) throw new Error('Activa la ubicación para usar la navegación.');
    setState({ mayLocate: true });
    const isAccepted = (await controller.areTermsAccepted()) || (await controller.showTerms());
    if (!isCurrent()) return;
    if (!isAccepted) {
      throw new Error('Debes aceptar las condiciones de Google Navigation para navegar.');
    }
    const status = await beginSession(controller, isCurrent);
    if (!isCurrent()) return;
    if (!isOk(status)) throw new Error(cannotBegin(status));
    await controller.startUpdatingLocation();
    await controller.setBackgroundLocationUpdatesEnabled?.(true);
    if (isCurrent()) setState({ ready: true });
  }

  /**
   * Starts the session. Without a connection, that fails, so it reports this once and keeps trying.
   * Otherwise the map would show neither the vehicle nor a stop for as long as the screen is open.
   */
  async function beginSession(controller: NavigationController, isCurrent: () => boolean) {
    let status = await controller.begin();
    if (status !== NO_CONNECTION || !isCurrent()) return status;
    latest().onNavigationError(cannotBegin(status));
    while (status === NO_CONNECTION && isCurrent()) {
      await pause(AGAIN_MS);
      if (isCurrent()) status = await controller.begin();
    }
    if (isOk(status) && isCurrent()) latest().onNavigationReady();
    return status;
  }

  function listener(
    controller: NavigationController,
    isCurrent: () => boolean,
  ): NavigationListener {
    return {
      onPosition(position) {
        const isFresh = Math.abs(Date.now() - position.timeMs) < FRESH_MS;
        const isGood = validDriverPoint(position) && isUsableAccuracy(position.accuracy);
        if (isFresh && isGood) setState({ positionSeen: true, position });
        else if (!getState().positionSeen) setState({ positionSeen: true });
      },
      onReady: () => setState({ ready: true }),
      onRouteChanged() {
        newRoute();
        if (isApplying || !guided) return;
        const plan = guided;
        isVerified = false;
        heard = null;
        setState({ banner: says('Verificando el recorrido autorizado…', CHECKING) });
        void enqueue(() => verifyAgain(controller, plan, isCurrent));
      },
      onTurnByTurn(event) {
        const banner = guidanceFromTurnByTurn(event);
        if (!banner || !isGuidedNow()) return;
        if (!isVerified) {
          heard = banner;
          return;
        }
        isTurnSeen = true;
        setState({ banner });
      },
      onArrival(waypoint) {
        const { live, onNavigationArrival } = latest();
        if (!guided?.stopId || !isVerified || !isGuidedNow()) return;
        if (realStopArrival(guided, waypoint, live)) onNavigationArrival(guided.stopId);
      },
    };
  }

  async function verifyAgain(
    controller: NavigationController,
    plan: Leg,
    isCurrent: () => boolean,
  ): Promise<void> {
    const isStale = () => !isCurrent() || guided !== plan || !isGuidedNow();
    if (isStale()) return;
    const conforms = await verifyRoute(controller, plan).catch(() => false);
    if (isStale()) return;
    if (conforms) {
      isVerified = true;
      setState({ banner: heard ?? says(plan.label || FOLLOW_LINE) });
      return;
    }
    guided = null;
    setState({
      refused: true,
      banner: says(
        'Ruta distinta al trayecto. Sigue la línea autorizada; reintenta cuando sea seguro.',
        WARNING,
      ),
    });
    await drop(controller);
  }

  /** Gives the navigator the current plan. */
  function apply(controller: NavigationController, view: GuidanceController): () => void {
    let isWanted = true;
    const { plan } = latest();
    void enqueue(() => pass(controller, view, plan, () => isWanted));
    return () => {
      isWanted = false;
    };
  }

  async function pass(
    controller: NavigationController,
    view: GuidanceController,
    plan: Leg | null,
    isCurrent: () => boolean,
  ): Promise<void> {
    if (!isCurrent()) return;
    if (appliedId === (plan?.id ?? '') && (!plan || (isVerified && isGuidedNow()))) return;
    isVerified = false;
    isApplying = true;
    isTurnSeen = false;
    guided = null;
    // Until this pass ends, it isn't known which plan the navigator has.
    appliedId = null;
    setState({ refused: false });
    try {
      await drop(controller);
      if (!isCurrent()) return;
      if (!plan) {
        appliedId = '';
        setState({ banner: null });
        await view.setGuidanceShown(false).catch(() => undefined);
        newRoute();
        return;
      }
      setState({ banner: says(VERIFYING, CHECKING) });
      await lead(controller, view, plan, isCurrent);
    } catch (error) {
      appliedId = null;
      isVerified = false;
      guided = null;
      await drop(controller);
      if (!isCurrent()) return;
      setState({
        refused: true,
        banner: says(
          'Trayecto no verificado. Sigue la línea autorizada y reintenta cuando sea seguro.',
          WARNING,
        ),
      });
      latest().onWayRefused(messageOf(error, 'No pudimos validar la navegación.'));
    } finally {
      isApplying = false;
      // This pass was cancelled halfway, so the next one mustn't assume that the plan is in place.
      if (!isCurrent()) appliedId = null;
    }
  }

  async function lead(
    controller: NavigationController,
    view: GuidanceController,
    plan: Leg,
    isCurrent: () => boolean,
  ): Promise<void> {
    const { position, label } = plan;
    const status = await controller.setDestination({
      title: label || 'Punto de paso KELTO',
      position,
    });
    if (!isCurrent()) return;
    if (status !== 'OK') throw new Error(`Google no encontró una ruta válida (${status}).`);
    const conforms = await verifyRoute(controller, plan);
    if (!isCurrent()) return;
    if (!conforms) {
      throw new Error('Google propone una vía distinta al recorrido autorizado.');
    }
    appliedId = plan.id;
    guided = plan;
    isVerified = true;
    await controller.startGuidance();
    if (!isCurrent()) return;
    await view.setGuidanceShown(true);
    if (!isCurrent()) return;
    // The navigator may have chosen another route when guidance started.
    const stillConforms = await verifyRoute(controller, plan);
    if (!isCurrent()) return;
    if (!stillConforms) throw new Error('La navegación cambió el trayecto autorizado.');
    newRoute();
    if (!isTurnSeen) setState({ banner: says(label || FOLLOW_LINE) });
  }

  return {
    store,
    start,
    apply,
    retry() {
      appliedId = null;
      setState({ retries: getState().retries + 1 });
    },
  };
}
