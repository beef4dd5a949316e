import { Animated, Easing, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { KeltoBackground } from '@/core/ui/KeltoBackground';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { useEntrance } from '@/driver/kit/useEntrance';

import { Header } from './Header';
import { MapStage } from './MapStage';
import { MessageBar } from './MessageBar';
import { useOperation } from './operationContext';
import { Overlays } from './Overlays';
import { useLeave } from './useLeave';

export function OperationPage() {
  const isFirstLoad = useOperation(
    ({ loading, isForeign, operation }) => (loading || isForeign) && !operation,
  );
  return isFirstLoad ? <FirstLoad /> : <Page />;
}

function FirstLoad() {
  const { styles, colors } = useThemed(sheet);
  const { top } = useSafeAreaInsets();
  const hasUnit = useOperation(({ unitId, isForeign }) => unitId !== '' && !isForeign);
  const isForeign = useOperation((state) => state.isForeign);
  const { goHome } = useLeave();
  return (
    <View style={[styles.page, styles.loading, { paddingTop: top }]}>
      <KeltoBackground />
      {!isForeign && <Spinner size="large" color={colors.navy} />}
      <Text style={styles.loadingText}>
        {isForeign ? 'Esta unidad no está entre las tuyas' : 'Cargando operación...'}
      </Text>
      {/* Without a unit of this driver, as after an old link, there is nothing to wait for. */}
      {!hasUnit && <Button kind="quiet" label="Volver a Inicio" onPress={goHome} />}
    </View>
  );
}

function Page() {
  const { styles } = useThemed(sheet);
  const { top, bottom } = useSafeAreaInsets();
  const shown = useEntrance(420, { delayMs: 70, curve: Easing.cubic });
  const translateY = shown.interpolate({ inputRange: [0, 1], outputRange: [18, 0] });
  return (
    <View style={[styles.page, { paddingTop: top + 8 }]}>
      <KeltoBackground />
      <Header />
      <MessageBar />
      <Animated.View
        style={[
          styles.stage,
          { marginBottom: Math.max(bottom, 8), opacity: shown, transform: [{ translateY }] },
        ]}
      >
        <MapStage />
      </Animated.View>
      <Overlays />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.bg },
  loading: { alignItems: 'center', justifyContent: 'center', gap: 14 },
  loadingText: { ...texts.strong, fontSize: 16, color: c.text },
  stage: { flex: 1, marginHorizontal: 8 },
}));
