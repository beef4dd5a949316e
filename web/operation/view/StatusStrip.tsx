import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

import { isOperable, isRunning } from '../figures';
import type { WebState } from '../state';
import { useDay } from './context';

/**
 * Shows the unit's state or, for a moment, what has just happened. The latter takes no room of its
 * own, so no button moves, and it covers no message that the driver still has to read.
 */
export function StatusStrip() {
  const news = useDay(({ announcements }) => announcements[0]?.words);
  return news ? <Announcement text={news} /> : <Status />;
}

function Announcement({ text }: { text: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View {...ANNOUNCED_NEWS} style={[styles.strip, styles.news]}>
      <Icon name="notifications" size={18} color={colors.onLime} />
      <Text numberOfLines={1} style={styles.newsText}>
        {text}
      </Text>
    </View>
  );
}

function Status() {
  const { styles } = useThemed(sheet);
  const [color, word] = useDay(statusOf);
  const seats = useDay(seatsOf);
  return (
    <View style={styles.strip}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <Text numberOfLines={1} style={[styles.word, styles.status]}>
        {word}
      </Text>
      <Icon name="people" size={15} color="#FFFFFF" />
      <Text numberOfLines={1} style={styles.word}>
        {seats}
      </Text>
    </View>
  );
}

const [LIME, AMBER, GREY] = ['#B6F000', '#FFC14D', '#A8B7C9'];

function statusOf(state: WebState): [color: string, word: string] {
  if (state.operation?.unit.status === 'PAUSED') return [AMBER, 'JORNADA PAUSADA'];
  if (isOperable(state)) return [LIME, 'GPS ACTIVO'];
  return isRunning(state) ? [AMBER, 'GPS / OPERACIÓN EN ESPERA'] : [GREY, 'FUERA DE LÍNEA'];
}

function seatsOf({ journey, awake }: WebState): string {
  if (!journey) return awake ? 'Pantalla activa' : 'Primer plano';
  return journey.manualFull ? 'Cupos cerrados' : `${journey.availableSeats} puestos libres`;
}

const sheet = createThemedStyleSheet((c) => ({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 32,
    paddingHorizontal: 14,
    backgroundColor: c.brandNavy,
  },
  news: { backgroundColor: c.lime },
  newsText: { ...texts.strong, ...texts.onLime, flex: 1, fontSize: 15 },
  dot: { width: 9, height: 9, borderRadius: 5 },
  status: { flex: 1 },
  word: { fontFamily: fonts.bold, fontSize: 12, color: '#FFFFFF' },
}));
