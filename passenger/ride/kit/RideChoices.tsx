/*
 * Draws a wrapping row of options that behaves as a radio group. It holds no selection itself: the
 * parent passes the chosen id, each option compares its own id with it, and a press hands the
 * pressed id back. The variant decides the layout of an option, the width it asks for and how its
 * selection is marked.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { requestVisual as visual } from '../requestVisual';

/**
 * `Id` can be a union of literals, so that `onChange` gives the parent one of its own ids and not
 * just a string.
 */
export interface RideChoice<Id extends string = string> {
  id: Id;
  /**
   * Both the visible text and the name that a screen reader announces.
   */
  label: string;
  icon?: IconName;
  /**
   * A second line below the label. Screen readers get it as the option's value, because the
   * explicit label doesn't include it.
   */
  detail?: string;
  /**
   * Blocks this option alone; the prop of the same name on the row blocks them all.
   */
  disabled?: boolean;
}

/** "mode" and "pickup" have room for a sentence. "stack" has a centred text below its icon. */
type Variant = 'stack' | 'mode' | 'pickup';

/** The width that the longest word of a choice needs, together with what is beside it. */
const WORD_ROOM: Record<Variant, number> = { stack: 75, mode: 120, pickup: 100 };

interface Props<Id extends string> {
  items: readonly RideChoice<Id>[];
  /** If no item has this id, nothing is chosen yet. */
  value: Id | null | undefined;
  /**
   * Also called when the option that is already chosen is pressed, so the parent must cope with a
   * repeated id.
   */
  onChange: (id: Id) => void;
  variant?: Variant;
  disabled?: boolean;
}

/** A row of choices, of which only one can be selected. */
export function RideChoices<Id extends string>({
  items,
  value,
  onChange,
  variant = 'stack',
  disabled = false,
}: Props<Id>) {
  const { styles } = useThemed(sheet);
  return (
    <View accessibilityRole="radiogroup" style={styles.row}>
      {items.map((item) => (
        <Choice
          key={item.id}
          item={item}
          variant={variant}
          isChosen={item.id === value}
          disabled={disabled || item.disabled === true}
          onPress={() => onChange(item.id)}
        />
      ))}
    </View>
  );
}

/**
 * The item's id is a plain string here, since the option never reports it: `onPress` already
 * carries the typed id from the row.
 */
interface ChoiceProps {
  item: RideChoice;
  variant: Variant;
  isChosen: boolean;
  disabled: boolean;
  onPress: () => void;
}

function Choice({ item, variant, isChosen, disabled, onPress }: ChoiceProps) {
  const { styles, colors } = useThemed(sheet);
  // Placed after the base style and before the variant's in the list below, so the variant and the
  // chosen state have the last word on any property they share.
  const room = useWordRoom(WORD_ROOM[variant]);
  const { label, icon, detail } = item;
  // Only this variant centres its words and turns the label blue when chosen.
  const isStack = variant === 'stack';
  // Used by "mode" alone, which shows a mark in both states. The other variants show a check in
  // the corner, and only when chosen.
  const mark = isChosen ? 'checkmark-circle' : 'ellipse-outline';
  return (
    <Press
      accessibilityRole="radio"
      accessibilityLabel={label}
      accessibilityValue={detail ? { text: detail } : undefined}
      aria-checked={isChosen}
      accessibilityState={{ selected: isChosen, disabled }}
      disabled={disabled}
      disabledOpacity={0.45}
      onPress={onPress}
      style={[
        styles.choice,
        room,
        isStack && styles.stack,
        variant === 'mode' && styles.mode,
        isChosen && styles.chosen,
      ]}
    >
      {!!icon && <Icon name={icon} size={20} color={isChosen ? colors.blueText : colors.navy} />}
      <View style={[styles.words, isStack && styles.centred, variant === 'mode' && styles.fill]}>
        <Text
          style={[styles.label, isStack && styles.middle, isStack && isChosen && styles.blueText]}
        >
          {label}
        </Text>
        {!!detail && <Text style={[styles.detail, isStack && styles.middle]}>{detail}</Text>}
      </View>
      {variant === 'mode' ? (
        <Icon name={mark} size={18} color={isChosen ? colors.blueText : colors.muted} />
      ) : (
        isChosen && (
          <View style={styles.corner}>
            <Icon name="checkmark-circle" size={15} color={colors.blueText} />
          </View>
        )
      )}
    </Press>
  );
}

/**
 * Later entries in an option's style list override earlier ones: a "stack" option gets a minimum
 * height of 65 instead of 57, and a "mode" option a gap of 7 instead of 4. `fill` lets the words
 * of "mode" take the free width, which pushes the mark to the far edge. `corner` is positioned
 * absolutely, so the check appears without moving the icon or the text.
 */
const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: visual.gap },
  choice: {
    flex: 1,
    minHeight: 57,
    gap: 4,
    padding: 8,
    borderWidth: 1,
    borderRadius: visual.optionRadius,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  stack: { minHeight: 65, alignItems: 'center', justifyContent: 'center' },
  mode: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  chosen: { borderColor: c.blueText, backgroundColor: c.infoSoft },
  words: { minWidth: 0, gap: 1 },
  centred: { alignItems: 'center' },
  fill: { flex: 1 },
  label: {
    fontFamily: fonts.bold,
    fontSize: visual.option,
    lineHeight: visual.optionLine,
    color: c.text,
  },
  detail: {
    fontFamily: fonts.medium,
    fontSize: visual.secondary,
    lineHeight: visual.secondaryLine,
    color: c.muted,
  },
  middle: { textAlign: 'center' },
  blueText: { color: c.blueText },
  corner: { position: 'absolute', top: 4, right: 4 },
}));
