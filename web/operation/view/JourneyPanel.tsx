import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type LayoutChangeEvent, type LayoutRectangle, View } from 'react-native';

import { codeOf } from '@/domain/tripPayment';
import {
  activePassengers,
  boardedPassengers,
  directionChangesOf,
  nameAmongOthers,
  onwardTitle,
  pickupWait,
  seatFigures,
  stopOnward,
} from '@/driver/journey/figures';
import { withRiders } from '@/driver/journey/passengers';
import type { OperationStop } from '@/driver/journey/readJourney';

import { canAct, isConnected, isDriving, isOperable, offeredGuidance, offersOf } from '../figures';
import { isBusy, useActions, useDay } from './context';
import { OfferCard } from './OfferCard';
import { Box, Button, Heading, Note, Warning } from './pieces';

interface Props {
  /**
   * Called with the place of the next stop when it has appeared, or of the request for which the
   * driver has opened the panel.
   */
  onAppear: (layout: LayoutRectangle) => void;
}

/** The running journey: the next stop, the offers, and the unit's seats and direction. */
export function JourneyPanel({ onAppear }: Props) {
  const ready = useDay((state) => isOperable(state));
  const busy = useDay(isBusy);
  const stop = useDay(({ journey }) => journey?.nextStop ?? null);
  const offers = useDay(offersOf);
  const focusedId = useDay((state) => state.focusedOfferId);
  const focused = offers.find(({ requestId }) => requestId === focusedId);
  const inOrder = focused ? [focused, ...offers.filter((each) => each !== focused)] : offers;
  const [wantedId] = useState(inOrder[0]?.requestId);
  const tellOfOffer = useFirstLayout(onAppear);
  return (
    <>
      {/* While the result of an action is loading, neither the position nor the map is missing. */}
      {!ready && !busy && (
        <Warning>
          Espera a que tu ubicación, el mapa y la conexión estén listos para recibir solicitudes.
        </Warning>
      )}
      <Seats />
      <Mode />
      {stop && <NextStop stop={stop} onAppear={onAppear} />}
      <Onward />
      <Awaited />
      <Arrived />
      {ready && <BundleCard />}
      <Guidance />
      <Heading>{offers.length} pasajeros compatibles</Heading>
      {inOrder.map((offer) => (
        <OfferCard
          key={offer.requestId}
          offer={offer}
          onLayout={offer.requestId === wantedId ? tellOfOffer : undefined}
        />
      ))}
      <Controls />
    </>
  );
}

function useFirstLayout(onAppear: Props['onAppear']) {
  const hasAppeared = useRef(false);
  return ({ nativeEvent }: LayoutChangeEvent) => {
    if (!hasAppeared.current) onAppear(nativeEvent.layout);
    hasAppeared.current = true;
  };
}

/** Time for the rest of the page to find its place. Touches are ignored for longer than that. */
const SETTLES_MS = 100;
/** In slow traffic, the unit starts and stops every few seconds. */
const DRIVING_MS = 3000;

/**
 * Shows the stop when it appears, and again after the driver has changed the stops, for example by
 * accepting passengers further down, or by arriving, which moves the stop's button. If others have
 * changed them, the page stays where it is, since the driver may be reading.
 */
function useStopInSight({ id, status }: OperationStop, onAppear: Props['onAppear']) {
  const layout = useRef<LayoutRectangle>(null);
  const busy = useDay(isBusy);
  const count = useDay((state) => activePassengers(state).length);
  const showAfterAction = useEffectEvent(() => {
    if (!busy) return undefined;
    const timer = setTimeout(() => layout.current && onAppear(layout.current), SETTLES_MS);
    return () => clearTimeout(timer);
  });
  useEffect(() => showAfterAction(), [id, status, count]);
  // The driver may have scrolled to another button, and can't scroll back while driving. A request
  // stays in sight, since it soon expires.
  const isNeeded = useDay((state) => isDriving(state) && offersOf(state).length === 0);
  const showWhileDriving = useEffectEvent(() => layout.current && onAppear(layout.current));
  useEffect(() => {
    if (!isNeeded) return undefined;
    const timer = setTimeout(() => showWhileDriving(), DRIVING_MS);
    return () => clearTimeout(timer);
  }, [isNeeded]);
  return ({ nativeEvent }: LayoutChangeEvent) => {
    if (!layout.current) onAppear(nativeEvent.layout);
    layout.current = nativeEvent.layout;
  };
}

function Seats() {
  const { manualFull, seatsAvailable, capacity, occupiedSeats, reservedSeats } =
    useDay(seatFigures);
  return (
    <Box
      kicker="CAPACIDAD DE LA UNIDAD"
      title={manualFull ? 'Cupos cerrados' : `${seatsAvailable} libres de ${capacity}`}
      lines={[`${occupiedSeats} a bordo · ${reservedSeats} reservados`]}
    />
  );
}

function Mode() {
  const { toggleAutopilot } = useActions();
  const autopilot = useDay((state) => state.autopilot);
  const busy = useDay(isBusy);
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}>
      <Heading>{autopilot ? 'Autopiloto activo' : 'Selección manual'}</Heading>
      <Button kind="quiet" label="Cambiar" disabled={busy} onPress={toggleAutopilot} />
    </View>
  );
}

interface NextStopProps extends Props {
  stop: OperationStop;
}

function NextStop({ stop, onAppear }: NextStopProps) {
  const { atStop } = useActions();
  const tellOfLayout = useStopInSight(stop, onAppear);
  const wait = useDay(pickupWait);
  const mayAct = useDay(canAct);
  const ready = useDay(isOperable);
  const name = useDay((state) => nameAmongOthers(state, stop));
  const isPickup = stop.type === 'PICKUP';
  const hasArrived = codeOf(stop.status) === 'ARRIVED';
  return (
    <Box
      onLayout={tellOfLayout}
      kicker={isPickup ? 'PRÓXIMA RECOGIDA' : 'PRÓXIMA BAJADA'}
      title={stop.label || 'Parada del recorrido'}
      lines={[name, wait !== null && `Espera: ${wait} s`]}
    >
      {hasArrived ? (
        <Button
          label={isPickup ? 'Confirmar abordaje' : 'Confirmar bajada'}
          disabled={!mayAct}
          onPress={() => atStop(stop, 'COMPLETE')}
        />
      ) : (
        <Button
          label="Marcar llegada"
          disabled={!mayAct || !ready}
          onPress={() => atStop(stop, 'ARRIVE')}
        />
      )}
      {wait === 0 && (
        <Button
          kind="quiet"
          label="Pasajero ausente"
          disabled={!mayAct || !ready}
          onPress={() => atStop(stop, 'NO_SHOW')}
        />
      )}
    </Box>
  );
}

/** Where the driver is led while the next stop's box still asks who got on there. */
function Onward() {
  const stop = useDay(stopOnward);
  return stop && <Box title={onwardTitle(stop)} lines={[stop.label]} />;
}

/** Passengers who still have to be picked up, even if other stops come first. */
function Awaited() {
  const { atStop, cancelPickup } = useActions();
  const passengers = useDay(activePassengers);
  const stops = useDay(({ journey }) => journey?.stops ?? NO_STOPS);
  const mayAct = useDay(canAct);
  const mayCancel = useDay((state) => isConnected(state) && !state.busy);
  return passengers.map(({ id, requestId, passengerName, riders, seats, status }) => {
    if (status !== 'ASSIGNED') return null;
    const stop = stops.find(
      (each) =>
        each.type === 'PICKUP' &&
        each.requestId === requestId &&
        ['PENDING', 'ARRIVED'].includes(each.status),
    );
    if (!stop) return null;
    return (
      <Box key={id} title={`${withRiders(passengerName, riders)} · ${seats || 1} puesto(s)`}>
        {stop.status === 'ARRIVED' && (
          <Button label="Se montó" disabled={!mayAct} onPress={() => atStop(stop, 'COMPLETE')} />
        )}
        <Button
          kind="quiet"
          label="No lo recogí"
          disabled={!mayCancel}
          onPress={() => cancelPickup(requestId, stop.id, passengerName)}
        />
      </Box>
    );
  });
}
const NO_STOPS: never[] = [];

/** Passengers aboard who have reported in the app that they have arrived. */
function Arrived() {
  const passengers = useDay(boardedPassengers);
  return passengers.map(
    ({ id, passengerName, passengerTripConfirmation }) =>
      passengerTripConfirmation?.arrival?.answer && (
        <Note key={id}>{passengerName} indica que llegó · verifica la bajada al detenerte.</Note>
      ),
  );
}

function BundleCard() {
  const { acceptBundle, ignoreBundle } = useActions();
  const bundle = useDay((state) => (state.autopilot ? state.bundle : null));
  const busy = useDay(isBusy);
  if (!bundle?.batchId) return null;
  const { passengerCount, recommendedSeats, totalDetourMinutes } = bundle;
  return (
    <Box
      title={`${passengerCount} solicitudes recomendadas · ${recommendedSeats} puestos`}
      lines={[`Desvío estimado +${totalDetourMinutes} min`]}
    >
      <Button label="Aceptar recomendación" disabled={busy} onPress={acceptBundle} />
      <Button kind="quiet" label="Ignorar recomendación" disabled={busy} onPress={ignoreBundle} />
    </Box>
  );
}

function Guidance() {
  const { reposition } = useActions();
  const busy = useDay(isBusy);
  const going = useDay((state) =>
    isOperable(state) && state.guidance?.status === 'REPOSITIONING' ? state.guidance : null,
  );
  const offered = useDay((state) =>
    !state.journey?.nextStop && activePassengers(state).length === 0
      ? offeredGuidance(state)
      : null,
  );
  if (going) {
    return (
      <Box
        kicker="REPOSICIONAMIENTO"
        title={`Ve hacia ${going.originZone.name}`}
        lines={[`Dirección recomendada: ${going.targetZone.name}`]}
      />
    );
  }
  if (!offered) return null;
  const { originZone, targetZone, waitingSeats, etaMinutes } = offered;
  const minutes = etaMinutes == null ? '' : ` · ${etaMinutes} min`;
  return (
    <Box
      kicker="PRÓXIMA DIRECCIÓN KELTO"
      title={`Ve hacia ${originZone.name}`}
      lines={[`${waitingSeats} puestos hacia ${targetZone.name}${minutes}`]}
    >
      <Button
        icon="navigate"
        label="Aceptar dirección"
        disabled={busy}
        onPress={() => reposition(true)}
      />
      <Button kind="quiet" label="Ahora no" disabled={busy} onPress={() => reposition(false)} />
    </Box>
  );
}

function Controls() {
  const { setManualFull, toggleControls, setAutoDirection, changeDirection } = useActions();
  const isFull = useDay(({ journey }) => journey?.manualFull === true);
  const isAutomatic = useDay(({ journey }) => journey?.autoDirectionEnabled === true);
  const isOpen = useDay((state) => state.controlsOpen);
  const zones = useDay(directionChangesOf);
  const rests = useDay((state) => state.busy || !isOperable(state));
  return (
    <>
      <Button
        kind="quiet"
        label={isFull ? 'Abrir cupos' : 'Marcar unidad llena'}
        disabled={rests}
        onPress={() => setManualFull(!isFull)}
      />
      <Button
        kind="quiet"
        label={isOpen ? 'Ocultar controles' : 'Controles de jornada'}
        onPress={toggleControls}
      />
      {isOpen && (
        <>
          <Button
            kind="quiet"
            label={isAutomatic ? 'Cambio automático: activo' : 'Activar cambio automático'}
            disabled={rests}
            onPress={() => setAutoDirection(!isAutomatic)}
          />
          <Note>
            El cambio automático solo opera al iniciar el regreso autorizado y sin compromisos
            pendientes. También puedes cambiar el sentido manualmente.
          </Note>
          {zones.map((zone) => (
            <Button
              key={zone.id}
              kind="quiet"
              label={`Cambiar hacia ${zone.name}`}
              disabled={rests}
              onPress={() => changeDirection(zone)}
            />
          ))}
        </>
      )}
    </>
  );
}
