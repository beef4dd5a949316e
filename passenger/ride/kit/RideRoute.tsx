/*
 * Draws the route as a card with a small start-to-end glyph, a caption and up to four lines of
 * text. The parent supplies the route as one finished string, and the edit button exists only if
 * it also supplies a handler.
 */
import { StyleSheet, Text, View } from 'react-native';

import { fonts } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

import { accents, requestVisual as visual } from '../requestVisual';

interface Props {
  /**
   * The default caption applies only when this is undefined; an empty string leaves the caption
   * blank.
   */
  label?: string;
  text: string;
  /**
   * Leaving this out makes the card read-only, and the words then take the button's width too.
   */
  onEdit?: () => void;
}

/**
 * The largest text scale. Above it, the end of the text would be cut off, and that is the
 * destination.
 */
const LARGEST = 1.4;

/** A dark card that names the route. */
export const RideRoute = ({ label = 'TU RUTA', text, onEdit }: Props) => (
  <View style={styles.card}>
    <View style={styles.glyph}>
      <View style={[styles.dot, styles.from]} />
      <View style={styles.way} />
      <View style={[styles.dot, styles.to]} />
    </View>
    <View style={styles.words}>
      <Text style={styles.label}>{label}</Text>
      <Text numberOfLines={4} maxFontSizeMultiplier={LARGEST} style={styles.text}>
        {text}
      </Text>
    </View>
    {onEdit && (
      <Press accessibilityLabel="Editar ruta" onPress={onEdit} style={styles.edit}>
        <Icon name="create-outline" size={18} color="#FFFFFF" />
      </Press>
    )}
  </View>
);

/**
 * A plain style sheet, created once and without the theme hook, because the card stays dark and
 * its light text depends on that. `words` may shrink to nothing (`minWidth: 0`), so a long route
 * wraps instead of pushing the 44 by 44 edit button out of the card.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: visual.cardRadius,
    backgroundColor: accents.navy,
  },
  glyph: { alignItems: 'center' },
  dot: { width: 8, height: 8, borderRadius: 4 },
  from: { backgroundColor: '#85B8FF' },
  way: { width: 2, height: 12, backgroundColor: 'rgba(255, 255, 255, 0.35)' },
  to: { backgroundColor: accents.lime },
  words: { flex: 1, minWidth: 0 },
  label: { fontFamily: fonts.black, fontSize: 9.5, letterSpacing: 1.1, color: '#B9CCE8' },
  text: { fontFamily: fonts.bold, fontSize: 12.5, lineHeight: 17, color: '#FFFFFF' },
  edit: {
    width: 44,
    height: 44,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255, 255, 255, 0.12)',
  },
});
