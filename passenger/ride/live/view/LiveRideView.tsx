import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import { PassengerDetourReview } from '../../changes/PassengerDetourReview';
import { PassengerDropoff } from '../../changes/PassengerDropoff';
import { PassengerStopChange } from '../../changes/PassengerStopChange';
import { PassengerStopRequest } from '../../changes/PassengerStopRequest';
import { TripConfirmations } from '../../changes/TripConfirmations';
import { DEFAULT_POINT } from '../../places';
import { vehiclePointOf } from '../../rideFacts';
import { isAboardStage } from '../../stage';
import { canCancel, passengerPointOf, rideStage } from '../figures';
import { useRide, useRideActions } from '../rideContext';
import { DriverStrip } from './DriverStrip';
import { RideStateHeader, RouteLine } from './Header';
import { LiveMap, type PlannedRoute } from './LiveMap';
import { Notice } from './Notice';
import { AutoBoardingSwitch, PaymentLine } from './PaymentLine';
import { SafetyPanel, SosButton } from './SafetyPanel';

interface Props {
  planned: PlannedRoute;
  /** The screen's message, or an empty text. */
  message: string;
  onDismissMessage: () => void;
  onLeave: () => void;
}

/** A ride from its search to its end, on one panel. */
export function LiveRideView({ planned, message, onDismissMessage, onLeave }: Props) {
  const { styles } = useThemed(sheet);
  const stage = useRide(rideStage);
  if (stage === 'COMPLETED') {
    return (
      <View style={styles.panel}>
        <RideStateHeader />
        <Completion onLeave={onLeave} />
      </View>
    );
  }
  return (
    <View style={styles.panel}>
      <RideStateHeader />
      <RouteLine />
      <View style={styles.map}>
        <LiveMap planned={planned}>
          <Notice message={message} onDismiss={onDismissMessage} />
        </LiveMap>
      </View>
      <DriverStrip />
      <View style={styles.stack}>
        <PaymentLine />
        <AutoBoardingSwitch />
        {/* The map shows this message, too, but a passenger who has just pressed one of these
            buttons doesn't see it there. */}
        {!!message && <Text style={styles.said}>{message}</Text>}
        {isAboardStage(stage) ? <Aboard /> : <Cancel />}
        {/* Changes above move the buttons, so a tap that was meant for what was there before
            must do nothing. */}
        <FirstMoment of={`${stage} ${message}`} />
      </View>
    </View>
  );
}

const COLOR = /^#[\da-f]{6}$/i;

interface AboardProps {
  /** Shows the confirmations before the question where to stop. */
  confirmsFirst?: boolean;
}

/**
 * What the passenger can tell or answer on the way. Each component checks the ride to see whether
 * it has anything to ask.
 */
export function Aboard({ confirmsFirst = false }: AboardProps) {
  const { refresh } = useRideActions();
  const ride = useRide((state) => state.ride);
  const own = useRide(passengerPointOf);
  if (!ride) return null;
  if (ride.status !== 'PICKED_UP') return <SafetyPanel />;
  const { officialRoutePolyline, officialRouteColor = '' } = ride.matchedJourney ?? {};
  const isFlexible = ride.quickTarget?.flexibleDropoff;
  const stop = isFlexible && (
    <PassengerStopRequest
      key={`stop-${ride.id}`}
      ride={ride}
      route={decodeRoutePolyline(officialRoutePolyline)}
      center={vehiclePointOf(ride) ?? own ?? DEFAULT_POINT}
      color={COLOR.test(officialRouteColor) ? officialRouteColor : '#18A653'}
      refresh={refresh}
    />
  );
  return (
    <>
      {!confirmsFirst && stop}
      <TripConfirmations key={`confirm-${ride.id}`} ride={ride} refresh={refresh} />
      <PassengerDetourReview key={`review-${ride.id}`} requestId={ride.id} />
      {confirmsFirst && stop}
      {isFlexible && <PassengerDropoff key={`drop-${ride.id}`} ride={ride} refresh={refresh} />}
      <PassengerStopChange key={ride.id} ride={ride} refresh={refresh} />
      <SafetyPanel />
    </>
  );
}

export function Cancel() {
  const { styles, colors } = useThemed(sheet);
  const { requestCancelRide } = useRideActions();
  const isOffered = useRide(canCancel);
  const what = useRide((state) => (rideStage(state) === 'SEARCHING' ? 'solicitud' : 'viaje'));
  if (!isOffered) return null;
  return (
    <Press onPress={requestCancelRide} style={styles.cancel}>
      <Icon name="close-circle-outline" size={18} color={colors.danger} />
      <Text style={styles.cancelWord}>{`Cancelar ${what}`}</Text>
    </Press>
  );
}

export function Completion({ onLeave }: { onLeave: () => void }) {
  const { styles, colors } = useThemed(sheet);
  const { refresh, open } = useRideActions();
  const ride = useRide((state) => state.ride);
  if (!ride) return null;
  return (
    <View style={styles.stack}>
      <PaymentLine />
      <TripConfirmations key={`arrival-${ride.id}`} ride={ride} refresh={refresh} />
      {ride.driverRating ? (
        <View {...ANNOUNCED_NEWS} style={styles.rated}>
          <Icon name="star" size={18} color={colors.warning} />
          <Text style={styles.ratedWords}>
            {`Calificaste a tu conductor con ${ride.driverRating}/5`}
          </Text>
        </View>
      ) : (
        <Button
          kind="quiet"
          icon="star-outline"
          label="Calificar este viaje"
          onPress={() => open('rating')}
        />
      )}
      {/* Keep this after the trip: a passenger who was dropped off in the wrong place, or in
          danger, needs help now. */}
      <SosButton />
      <Button label="Volver a Inicio" onPress={onLeave} />
      <FirstMoment of="completed" />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  panel: {
    ...bordered(c),
    overflow: 'hidden',
    borderRadius: 20,
  },
  map: { minHeight: 260 },
  stack: { gap: 10, padding: 10 },
  ratedWords: { flex: 1, fontFamily: fonts.bold, fontSize: 12.5, lineHeight: 17, color: c.text },
  cancel: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    minHeight: 46,
  },
  cancelWord: { fontFamily: fonts.bold, fontSize: 13.5, color: c.danger },
  said: {
    paddingHorizontal: 12,
    fontFamily: fonts.bold,
    fontSize: 12.5,
    lineHeight: 17,
    textAlign: 'center',
    color: c.text,
  },
  rated: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 40 },
}));
