import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

import { RideHeader } from '../../kit/RideHeader';
import { useRide } from '../../live/rideContext';
import { rideHeadline } from '../../live/view/texts';
import { usePlan, usePlanActions } from '../plannerContext';
import { isQuickDock } from '../quoteFigures';
import { wizardHeader } from '../steps';
import { WizardProgress } from '../wizard/WizardProgress';

/** The header above the steps of a request. */
export function WizardHead() {
  const { styles } = useThemed(sheet);
  const header = usePlan(wizardHeader);
  const step = usePlan((state) => state.step);
  const isDirect = usePlan((state) => state.isDirect);
  const isQuick = usePlan(isQuickDock);
  return (
    <View style={styles.wizard}>
      {!isQuick && <WizardProgress step={step} direct={isDirect} />}
      {/* Screen readers announce it, because each step asks for something else. */}
      <View {...ANNOUNCED_NEWS}>
        <RideHeader {...header} />
      </View>
    </View>
  );
}

/** The header until the steps begin, and above a ride that the live view can't show. */
export function PlannerHead() {
  const { styles, colors } = useThemed(sheet);
  const { returnToTravelMap } = usePlanActions();
  const hasRide = useRide(({ ride }) => ride !== null);
  const isDirect = usePlan((state) => state.isDirect) && !hasRide;
  const isAimed = usePlan(({ params }) => Boolean(params.quickUnitId || params.demoUnitId));
  const isFlexible = usePlan(({ params }) => params.quickFlexible);
  const headline = useRide((state) => rideHeadline(state, isAimed));
  const home = isAimed || hasRide ? '' : 'Ver vehículos en Inicio';
  const back = isDirect ? 'Volver al mapa' : home;
  const direct = isFlexible ? 'Bajada libre dentro del trayecto' : 'Busca la dirección de bajada';
  return (
    <View style={styles.head}>
      {!!back && (
        <Press onPress={returnToTravelMap} style={styles.back}>
          <Icon name="arrow-back" size={16} color={colors.blueText} />
          <Text style={styles.backWord}>{back}</Text>
        </Press>
      )}
      <RideHeader
        title={isDirect ? 'Solicitar puestos' : headline.title}
        subtitle={isDirect ? direct : headline.subtitle}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  wizard: { gap: 8 },
  head: { gap: 2 },
  back: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 6,
    minHeight: 44,
  },
  backWord: { fontFamily: fonts.bold, fontSize: 12.5, color: c.blueText },
}));
