import { lazy, Suspense, useRef, useState } from 'react';
import { View } from 'react-native';

import { tell } from '@/core/api/tell';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import type { Coordinates } from '@/domain/coordinates';
import { pointOf } from '@/domain/coordinates';
import type { RideRequest, StopNotice } from '@/domain/rides';
import { activeStopNotice } from '@/domain/stopNotices';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { tellsStop } from '../rideFacts';
import { ridePath } from '../ridePath';
import { TripCard } from './TripCard';
import { type TripProps, useTripAction } from './useTripAction';
import { useTripQuestion } from './useTripQuestion';

const StopPicker = lazy(() => import('./StopPicker'));

interface Props extends TripProps {
  /** The vehicle's path. */
  route: Coordinates[];
  /** Where the vehicle is or, if that isn't known, the passenger. */
  center: Coordinates;
  color: string;
}

type Notice = Pick<StopNotice, 'id' | 'status' | 'mode'>;

const noticeOf = ({ quickTarget }: RideRequest): Notice | null => quickTarget.stopRequest;
const standingOf = (notice: Notice | null) => `${notice?.id} ${notice?.status}`;

const newNoticeId = () => `stop-${Date.now()}-${Math.random().toString(36).slice(2, 12)}`;

/** Lets a passenger with a free drop-off tell the driver where to stop. */
export function PassengerStopRequest({ route, center, color, ...trip }: Props) {
  const { ride, refresh } = trip;
  const { styles } = useThemed(sheet);
  const room = useWordRoom(110);
  const askFirst = useTripQuestion();
  const { busy, error, perform } = useTripAction(trip, 'No se pudo enviar el aviso.');
  const [isPicking, setPicking] = useState(false);
  // The last request, until it succeeds. If the passenger repeats it, it keeps its id, so that the
  // service accepts it only once.
  const pending = useRef<{ id: string; wish: string } | null>(null);
  // The notice that the service has accepted. It is shown until the ride's record has a newer one.
  const [taken, setTaken] = useState<{ notice: Notice; over: string }>();

  const known = noticeOf(ride);
  const notice = taken?.over === standingOf(known) ? taken.notice : known;
  const isActive = activeStopNotice(notice);
  if (isPicking && isActive) setPicking(false);

  if (!tellsStop(ride)) return null;

  const send = async (body: object, next: Notice) => {
    await tell(ridePath(ride.id, 'stop-request'), body, { once: true });
    pending.current = null;
    setTaken({ notice: next, over: standingOf(known) });
    await refresh().catch(() => undefined);
  };

  function request(point?: Coordinates) {
    const mode = point ? 'POINT' : 'NEXT';
    const wish = point ? `${point.latitude}:${point.longitude}` : mode;
    const isAgain = pending.current?.wish === wish && pending.current.id !== known?.id;
    const id = isAgain && pending.current ? pending.current.id : newNoticeId();
    pending.current = { id, wish };
    const body = { action: 'REQUEST', mode, noticeId: id, point: point && pointOf(point) };
    return perform(
      () => send(body, { id, status: 'REQUESTED', mode }),
      (now) => noticeOf(now)?.id === id,
    );
  }

  const withdraw = (own: Notice) =>
    perform(
      () =>
        send({ action: 'CANCEL', mode: 'NEXT', noticeId: own.id }, { ...own, status: 'CANCELLED' }),
      (now) => !activeStopNotice(noticeOf(now)),
    );

  const askForNext = () =>
    askFirst('Solicitar parada', 'El conductor se detendrá cuando sea seguro.', [
      { text: 'Cancelar', style: 'cancel' },
      { text: 'Avisar', onPress: () => void request() },
    ]);

  if (isActive) {
    return (
      <TripCard
        icon="hand-left-outline"
        tone={notice.status === 'ACKNOWLEDGED' ? 'done' : undefined}
        title={notice.status === 'ACKNOWLEDGED' ? 'Conductor avisado' : 'Parada solicitada'}
        text={notice.mode === 'NEXT' ? 'Próxima parada segura' : 'Punto marcado en el trayecto'}
        error={error}
      >
        <Button
          kind="quiet"
          label="Cancelar aviso"
          disabled={busy}
          onPress={() => void withdraw(notice)}
        />
      </TripCard>
    );
  }
  return (
    <TripCard
      icon="hand-left-outline"
      title="¿Dónde quieres bajar?"
      text="Sin recargo dentro del trayecto. El conductor confirma la bajada."
      error={isPicking ? '' : error}
    >
      <View style={styles.buttons}>
        <Button
          label="Próxima parada segura"
          disabled={busy}
          onPress={askForNext}
          style={[styles.button, room]}
        />
        <Button
          kind="quiet"
          label="Seleccionar punto en el mapa"
          disabled={busy || route.length < 2}
          onPress={() => setPicking(true)}
          style={[styles.button, room]}
        />
      </View>
      {isPicking && (
        <Suspense fallback={null}>
          <StopPicker
            route={route}
            center={center}
            color={color}
            busy={busy}
            error={error}
            onChoose={(point) => void request(point)}
            onClose={() => setPicking(false)}
          />
        </Suspense>
      )}
    </TripCard>
  );
}

const sheet = createThemedStyleSheet(() => ({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  button: { flex: 1, paddingHorizontal: 8 },
}));
