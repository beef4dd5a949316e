import { useIsFocused } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Spinner } from '@/core/ui/Spinner';

import { useRide } from '../../live/rideContext';
import { PlannerMapCard } from '../../map/PlannerMapCard';
import { RideCards } from '../../map/RideCards';
import { useMessage, usePlan, usePlanner } from '../plannerContext';
import { isQuickDock } from '../quoteFigures';
import { isWayMissing } from '../way';
import { Note } from '../wizard/Note';
import { QuietAction } from '../wizard/QuietAction';
import { AimedRow } from './AimedRows';
import { BenefitCarousel } from './BenefitCarousel';
import { PlannerHead } from './Header';
import { PlaceChips, Suggestions } from './Places';
import { ScheduleLink } from './ScheduleLink';
import { TripInputs } from './TripInputs';

interface Props {
  /** Whether the page fills the height of the screen. */
  fills: boolean;
  /**
   * Whether it isn't known yet if the passenger has a ride, because the service hasn't answered.
   */
  rideIsUnknown: boolean;
}

/**
 * The page that asks where to go. It also shows the cards of a ride that the live view can't show.
 */
export function PlannerFace({ fills, rideIsUnknown }: Props) {
  const { styles } = useThemed(sheet);
  const planner = usePlanner();
  const isFocused = useIsFocused();
  const message = useMessage();
  const hasRide = useRide(({ ride }) => ride !== null);
  const isDirect = usePlan((state) => state.isDirect);
  const isEmpty = usePlan(
    ({ destination, suggestions, query }) =>
      !destination && suggestions.length === 0 && query.trim().length < 2,
  );
  const searchProblem = usePlan((state) => state.searchProblem);
  const isPreparing = usePlan((state) => isQuickDock(state));
  const isStuck = usePlan(isWayMissing);
  const isRouting = usePlan(({ route }) => route !== null);
  return (
    <View style={[styles.face, fills && styles.fill]}>
      <PlannerHead />
      {rideIsUnknown && (
        <Note icon="cloud-offline-outline" tone="warning">
          Si tienes un viaje en curso, aparecerá aquí en cuanto vuelva la conexión.
        </Note>
      )}
      {!hasRide && <AimedRow />}
      {!hasRide && <ScheduleLink />}
      {isPreparing && !hasRide ? (
        <View style={styles.row}>
          <Spinner size="small" />
          <Text style={styles.text}>Preparando la solicitud del vehículo elegido…</Text>
        </View>
      ) : (
        <TripInputs />
      )}
      {!isDirect && !hasRide && <PlaceChips />}
      <Suggestions />
      {!!searchProblem && (
        <Note icon="warning-outline" tone="warning">
          {searchProblem}
        </Note>
      )}
      {!!message && (
        <Note icon="warning-outline" tone="warning">
          {message}
        </Note>
      )}
      {!hasRide && isStuck && (
        <QuietAction icon="refresh" label="Reintentar" onPress={planner.actions.retryRoute} />
      )}
      <PlannerMapCard planner={planner} />
      <RideCards planner={planner} />
      {!hasRide && isRouting && (
        <View style={styles.row}>
          <Spinner size="small" />
          <Text style={styles.text}>Calculando tu viaje…</Text>
        </View>
      )}
      {isEmpty && !isDirect && !hasRide && <BenefitCarousel fills={fills} isShown={isFocused} />}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  face: { gap: 12 },
  fill: { flex: 1 },
  row: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    minHeight: 46,
    paddingHorizontal: 12,
    borderRadius: 14,
  },
  text: { fontFamily: fonts.bold, fontSize: 13, color: c.text },
}));
