import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';

import { rideStage, searchSeconds } from '../figures';
import { useRide } from '../rideContext';
import { headerTexts, routeLine } from './texts';

/**
 * The largest text scale. Above it, the header would push the map down, and words would break
 * beside the state of the connection.
 */
const LARGEST = 1.3;

/** The ride's current stage, and what the passenger should do next. */
export function RideStateHeader() {
  const { styles, colors } = useThemed(sheet);
  const { kicker, title, subtitle, connection } = useRide(headerTexts);
  const isSearching = useRide((state) => rideStage(state) === 'SEARCHING');
  const isOver = useRide((state) => rideStage(state) === 'COMPLETED');
  return (
    <View style={[styles.header, isSearching && styles.dark]}>
      <View style={styles.tile}>
        <Icon name={isOver ? 'checkmark' : 'car-sport'} size={21} color={colors.onLime} />
      </View>
      {/* Without `collapsable`, Android drops this view and its live region. */}
      <View accessibilityLiveRegion="polite" collapsable={false} style={styles.words}>
        <Text maxFontSizeMultiplier={LARGEST} style={[styles.kicker, isSearching && styles.accent]}>
          {kicker}
        </Text>
        <Text
          maxFontSizeMultiplier={LARGEST}
          accessibilityRole="header"
          style={[styles.title, isSearching && styles.light]}
        >
          {title}
        </Text>
        <Text
          maxFontSizeMultiplier={LARGEST}
          style={[styles.subtitle, isSearching && styles.lighter]}
        >
          {subtitle}
        </Text>
      </View>
      <Text
        maxFontSizeMultiplier={LARGEST}
        style={[styles.connection, isSearching && styles.accent]}
      >
        {connection}
      </Text>
    </View>
  );
}

/** Where the trip starts and ends and, during the search, how much time is left for an answer. */
export function RouteLine() {
  const { styles } = useThemed(sheet);
  const { from, to } = useRide(routeLine);
  const seconds = useRide((state) =>
    rideStage(state) === 'SEARCHING' ? searchSeconds(state) : null,
  );
  return (
    <View style={styles.route}>
      <View style={styles.words}>
        <Text maxFontSizeMultiplier={LARGEST} numberOfLines={2} style={styles.stop}>
          {from}
        </Text>
        <Text maxFontSizeMultiplier={LARGEST} numberOfLines={2} style={styles.stop}>
          {to}
        </Text>
      </View>
      {seconds !== null && (
        <View style={styles.countdown}>
          <Text maxFontSizeMultiplier={LARGEST} style={styles.seconds}>{`${seconds} s`}</Text>
          <Text maxFontSizeMultiplier={LARGEST} style={styles.answer}>
            Respuesta
          </Text>
        </View>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  header: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 10,
    padding: 12,
    backgroundColor: c.surface,
  },
  dark: { backgroundColor: c.brandNavy, __keltoFixedColors: true },
  tile: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  words: { flex: 1, minWidth: 0, gap: 1 },
  kicker: { fontFamily: fonts.black, fontSize: 10, letterSpacing: 1.1, color: c.blueText },
  title: { fontFamily: fonts.black, fontSize: 17, lineHeight: 22, color: c.text },
  subtitle: { fontFamily: fonts.medium, fontSize: 12.5, lineHeight: 17, color: c.muted },
  connection: { fontFamily: fonts.bold, fontSize: 11, color: c.blueText },
  accent: { color: '#B6F000', __keltoFixedColors: true },
  light: { color: '#FFFFFF', __keltoFixedColors: true },
  lighter: { color: '#C9D6EA', __keltoFixedColors: true },
  route: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  stop: { fontFamily: fonts.bold, fontSize: 12.5, lineHeight: 17, color: c.text },
  countdown: { alignItems: 'center' },
  seconds: { fontFamily: fonts.black, fontSize: 17, color: c.text },
  answer: { fontFamily: fonts.medium, fontSize: 10, color: c.muted },
}));
