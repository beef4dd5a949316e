import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import type { PhaseNotice } from '../news/phaseNotices';

const TITLES: Record<PhaseNotice, string> = {
  ASSIGNED: 'Tu KELTO aceptó',
  NEAR: 'Tu KELTO se acerca',
  ARRIVED: 'Tu KELTO llegó',
  GONE: 'Viaje cancelado',
};

/** Announces a change of the ride. A tap opens the screen that follows it. */
export function PhaseBanner({ phase, onHide }: { phase: PhaseNotice; onHide: () => void }) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  function open() {
    onHide();
    router.navigate('/passenger/(tabs)/routes');
  }
  return (
    <View {...ANNOUNCED_NEWS} style={styles.banner}>
      <Press onPress={open} style={styles.body}>
        <Text style={styles.title}>{TITLES[phase]}</Text>
        <Text style={styles.text}>
          {phase === 'GONE' ? 'Puedes solicitar otro KELTO.' : 'Ver seguimiento'}
        </Text>
      </Press>
      <Press accessibilityLabel="Cerrar aviso" onPress={onHide} style={styles.close}>
        <Icon name="close" size={20} color={colors.onLime} />
      </Press>
      {/* It moves the controls below it, and may appear just as the passenger taps one. */}
      <FirstMoment />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    marginBottom: 8,
    borderRadius: radius.md,
    backgroundColor: c.lime,
  },
  body: { flex: 1, minHeight: 50, justifyContent: 'center', paddingHorizontal: 14 },
  title: { ...texts.strong, ...texts.onLime },
  text: { ...texts.note, ...texts.onLime },
  close: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
}));
