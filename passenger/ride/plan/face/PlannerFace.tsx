import { useIsFocused } from 'expo-router';
import { useLayoutEffect } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Spinner } from '@/core/ui/Spinner';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { Screen } from '@/passenger/kit/Screen';

import { useRide } from '../../live/rideContext';
import { PlannerMapCard } from '../../map/PlannerMapCard';
import { RideCards } from '../../map/RideCards';
import { useMessage, usePlan, usePlanner } from '../plannerContext';
import { isQuickDock } from '../quoteFigures';
import { isWayMissing } from '../way';
import { Note } from '../wizard/Note';
import { QuietAction } from '../wizard/QuietAction';
import { Wizard } from '../wizard/Wizard';
import { AimedRow } from './AimedRows';
import { BenefitCarousel } from './BenefitCarousel';
import { PlannerHead } from './Header';
import { PlaceChips, Suggestions } from './Places';
import { ScheduleLink } from './ScheduleLink';
import { TripInputs } from './TripInputs';
import { TripSummary } from './TripSummary';
import { usePlacesInSight } from './usePlacesInSight';

interface Props {
  /** Whether the passenger goes through the steps of the request. */
  isWizard: boolean;
  /** Whether the page fills the height of the screen. */
  fills: boolean;
  /**
   * Whether it isn't known yet if the passenger has a ride, because the service hasn't answered.
   */
  rideIsUnknown: boolean;
}

/**
 * The page that asks where to go, and then leads through the steps of the request. It also shows
 * the cards of a ride that the live view can't show.
 *
 * The first letter that changes a chosen destination closes the steps. The field for it must stay
 * mounted then: otherwise, the phone's keyboard would close, and the next letters would be lost.
 */
export function PlannerFace({ isWizard, fills, rideIsUnknown }: Props) {
  const { styles } = useThemed(sheet);
  const planner = usePlanner();
  const hasRide = useRide(({ ride }) => ride !== null);
  const isDirect = usePlan((state) => state.isDirect);
  const isQuick = usePlan(isQuickDock);
  const step = usePlan((state) => state.step);
  const isFixed = isWizard && (step > 1 || isQuick);
  const { page, onPageLayout, onPlacesLayout } = usePlacesInSight();
  // Like each step, the first one starts at the top, and so does the page before it. But if the
  // passenger is changing the destination, its field stays where it is.
  useLayoutEffect(() => {
    const isTyping = !isWizard && planner.store.getState().query !== '';
    if (!isTyping) page.current?.scrollTo({ y: 0, animated: false });
  }, [isWizard, page, planner]);
  return (
    <Screen scroll={false} flushBottom edgeToEdge compact={!isWizard} avoidsKeyboard={!fills}>
      <Wizard isOpen={isWizard} fills={fills} pageRef={page} onPageLayout={onPageLayout}>
        {!isWizard && <Head rideIsUnknown={rideIsUnknown} />}
        {!hasRide && <AimedRow />}
        {!hasRide && <ScheduleLink />}
        {isFixed ? (
          <TripSummary />
        ) : isQuick && !hasRide ? (
          <View style={styles.row}>
            <Spinner size="small" />
            <Text style={styles.text}>Preparando la solicitud del vehículo elegido…</Text>
          </View>
        ) : (
          <TripInputs />
        )}
        {!isFixed && !isDirect && !hasRide && <PlaceChips />}
        {!isFixed && <Suggestions onLayout={onPlacesLayout} />}
        {isWizard ? (
          !isFixed && <PlannerMapCard planner={planner} isWizard />
        ) : (
          <News fills={fills} />
        )}
      </Wizard>
    </Screen>
  );
}

function Head({ rideIsUnknown }: Pick<Props, 'rideIsUnknown'>) {
  return (
    <>
      <View>
        <OfflineBar />
        <PlannerHead />
      </View>
      {rideIsUnknown && (
        <Note icon="cloud-offline-outline" tone="warning">
          Si tienes un viaje en curso, aparecerá aquí en cuanto vuelva la conexión.
        </Note>
      )}
    </>
  );
}

/** What is below the fields until the steps begin. */
function News({ fills }: Pick<Props, 'fills'>) {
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
  const isStuck = usePlan(isWayMissing);
  const isRouting = usePlan(({ route }) => route !== null);
  return (
    <>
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
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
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
