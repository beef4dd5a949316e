/*
 * Draws four equal buttons, for 1 to 4 seats or people, as a radio group. The parent owns the
 * number: it comes in as `value`, and a press reports the new one through `onChange`. The free
 * seats only limit which buttons can be pressed.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { plural } from '@/domain/plural';

import { requestVisual as visual } from '../requestVisual';

interface Props {
  /**
   * A number outside 1 to 4 leaves every button unchosen.
   */
  value: number;
  /**
   * Gets a number from 1 to 4, never one above `availableSeats`.
   */
  onChange: (seats: number) => void;
  /** In a private ride, the passenger chooses the number of people, not of seats. */
  privateRide?: boolean;
  /** The number of free seats in the chosen vehicle. */
  availableSeats?: number;
  disabled?: boolean;
}

/**
 * The largest text scale. Above it, the four choices wouldn't fit side by side on the narrowest
 * phone.
 */
const LARGEST = 1.3;

/**
 * Without `availableSeats` the limit is infinite, so no button is blocked by it.
 */
export function RideSeatSelector({
  value,
  onChange,
  privateRide = false,
  availableSeats = Infinity,
  disabled = false,
}: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View accessibilityRole="radiogroup" style={styles.strip}>
      {[1, 2, 3, 4].map((seats) => {
        // Independent of the limit: if `value` is 3 and the free seats drop to 2, the 3 stays
        // marked although it can't be pressed. Lowering the number is up to the parent.
        const isChosen = seats === value;
        // With 2 free seats, 1 and 2 can be pressed, and 3 and 4 are dimmed; with 0, all four are
        // dimmed. The limit also applies to a private ride if the parent passes one.
        const isDisabled = disabled || seats > availableSeats;
        // The ending depends on the button's own number, not on the chosen one, and the same words
        // serve as visible text and spoken label.
        const unit = `${privateRide ? 'persona' : 'puesto'}${plural(seats)}`;
        return (
          <Press
            key={seats}
            accessibilityRole="radio"
            accessibilityLabel={`${seats} ${unit}`}
            aria-checked={isChosen}
            accessibilityState={{ selected: isChosen, disabled: isDisabled }}
            disabled={isDisabled}
            disabledOpacity={0.4}
            onPress={() => onChange(seats)}
            style={[styles.seat, isChosen && styles.chosen]}
          >
            <Text
              maxFontSizeMultiplier={LARGEST}
              style={[styles.number, isChosen && styles.blueText]}
            >
              {seats}
            </Text>
            <Text maxFontSizeMultiplier={LARGEST} style={[styles.unit, isChosen && styles.strong]}>
              {unit}
            </Text>
            {isChosen && (
              <View style={styles.corner}>
                <Icon name="checkmark-circle" size={14} color={colors.blueText} />
              </View>
            )}
          </Press>
        );
      })}
    </View>
  );
}

/**
 * Each seat has a transparent border from the start, so choosing one only colours it and doesn't
 * shift the number. The strip's corner radius is 2 larger than a seat's, because it surrounds the
 * seats with some padding. `corner` is positioned absolutely and takes no room from the text.
 */
const sheet = createThemedStyleSheet((c) => ({
  strip: {
    flexDirection: 'row',
    gap: 4,
    padding: 3,
    borderWidth: 1,
    borderRadius: visual.optionRadius + 2,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  seat: {
    flex: 1,
    minHeight: 50,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: visual.optionRadius,
    borderColor: 'transparent',
  },
  chosen: { borderColor: c.blueText, backgroundColor: c.infoSoft },
  number: {
    fontFamily: fonts.black,
    fontSize: visual.seat,
    lineHeight: visual.seatLine,
    color: c.text,
  },
  unit: {
    fontFamily: fonts.medium,
    fontSize: visual.secondary,
    lineHeight: visual.secondaryLine,
    color: c.muted,
  },
  blueText: { color: c.blueText },
  strong: { color: c.text },
  corner: { position: 'absolute', top: 3, right: 3 },
}));
