/*
 * Draws the themed parts that the form's steps are built from. Nothing here holds the applicant's
 * data: text and choices come in as props, and changes go out through callbacks. A text field
 * keeps just its focus state, and a select field only reports the press, so the step itself must
 * open the picker and pass the chosen value back. The parts share one style sheet, so a change to
 * its frame alters typed and selected fields alike.
 */
import { useState } from 'react';
import {
  type StyleProp,
  Text,
  TextInput,
  type TextInputProps,
  View,
  type ViewStyle,
} from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

/** The text components of the application form. */

interface FieldProps extends Omit<TextInputProps, 'style'> {
  /**
   * Drawn before the text. It carries no label of its own, so the placeholder has to say what the
   * field is for.
   */
  icon: IconName;
  /**
   * Applies to the frame around the input. The input's own style is left out of the props because
   * the sheet fixes it.
   */
  style?: StyleProp<ViewStyle>;
}

/** Screen readers name the field by its placeholder. */
export function Field({ icon, style, ...input }: FieldProps) {
  const { styles, colors } = useThemed(sheet);
  // True from focus to blur. It only changes the colour of the frame's border.
  const [isTyping, setIsTyping] = useState(false);
  // The order of the input's props matters. The label, placeholder colour and limit of 300
  // characters stand before the spread, so a caller can override them. The focus handlers and the
  // style stand after it, so a caller's own onFocus or onBlur is replaced and never runs.
  return (
    <View style={[styles.frame, isTyping && styles.typing, style]}>
      <Icon name={icon} size={19} color={colors.tealDark} />
      <TextInput
        accessibilityLabel={input.placeholder}
        placeholderTextColor={colors.muted}
        maxLength={300}
        {...input}
        onFocus={() => setIsTyping(true)}
        onBlur={() => setIsTyping(false)}
        style={styles.input}
      />
    </View>
  );
}

/** The label above a field or a group of fields. */
export function FieldLabel({ text }: { text: string }) {
  const { styles } = useThemed(sheet);
  return <Text style={styles.label}>{text}</Text>;
}

interface SelectProps {
  icon: IconName;
  label: string;
  placeholder: string;
  /**
   * The text to show, not a code. When it is "", the placeholder takes its place in muted type,
   * both on screen and for screen readers.
   */
  value: string;
  disabled?: boolean;
  onPress: () => void;
}

/** Looks like a field and opens a picker. */
export function SelectField({
  icon,
  label,
  placeholder,
  value,
  disabled = false,
  onPress,
}: SelectProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press
      accessibilityLabel={label}
      accessibilityHint={value || placeholder}
      accessibilityValue={{ text: value || placeholder }}
      disabled={disabled}
      disabledOpacity={0.52}
      onPress={onPress}
      style={[styles.frame, styles.select]}
    >
      <Icon name={icon} size={19} color={colors.tealDark} />
      <View style={styles.words}>
        <Text style={styles.caption}>{label}</Text>
        <Text numberOfLines={1} style={[styles.value, !value && styles.placeholder]}>
          {value || placeholder}
        </Text>
      </View>
      <Icon name="chevron-down" size={18} color={colors.muted} />
    </Press>
  );
}

interface IntroProps {
  icon: IconName;
  title: string;
  text: string;
}

/** The heading of a step. */
export function Intro({ icon, title, text }: IntroProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.intro}>
      <View style={styles.introTile}>
        <Icon name={icon} size={23} color={colors.onLime} />
      </View>
      <View style={styles.words}>
        <Text style={styles.introTitle}>{title}</Text>
        <Text style={styles.introText}>{text}</Text>
      </View>
    </View>
  );
}

interface ReviewProps {
  icon: IconName;
  title: string;
  value: string;
}

/**
 * A row only displays: the check mark is drawn whatever the value is, so the caller must have
 * validated the data before. `accessible` makes screen readers treat the row as one element.
 */
export function ReviewRow({ icon, title, value }: ReviewProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View accessible style={styles.review}>
      <View style={styles.reviewTile}>
        <Icon name={icon} size={19} color={colors.navy} />
      </View>
      <View style={styles.words}>
        <Text style={styles.reviewTitle}>{title}</Text>
        <Text style={styles.reviewValue}>{value}</Text>
      </View>
      <Icon name="checkmark-circle" size={20} color={colors.green} />
    </View>
  );
}

/**
 * Later entries of a style array win, so `typing` recolours the frame's border and `select` raises
 * its minimum height from 54 to 62 for the two lines of caption and value. The zero outline
 * removes the one browsers draw around a focused input, since the border already shows the focus.
 * `minWidth: 0` lets long words shrink within their row instead of pushing the icon after them
 * out.
 */
const sheet = createThemedStyleSheet((c) => ({
  frame: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 54,
    paddingHorizontal: 14,
    borderRadius: 16,
  },
  typing: { borderColor: c.blueText },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 50,
    outlineStyle: 'solid',
    outlineWidth: 0,
    fontFamily: fonts.medium,
    fontSize: 15,
    color: c.text,
  },
  select: { minHeight: 62, paddingVertical: 8 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  label: { ...texts.eyebrow, marginTop: 5, fontSize: 11, color: c.muted },
  caption: { ...texts.note, color: c.muted },
  value: { fontFamily: fonts.bold, fontSize: 15, color: c.text },
  placeholder: { fontFamily: fonts.regular, color: c.muted },
  intro: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 13,
    padding: 15,
    borderWidth: 1,
    borderRadius: 20,
    borderColor: 'rgba(133, 184, 255, 0.28)',
    backgroundColor: c.brandNavy,
  },
  introTile: {
    width: 46,
    height: 46,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 15,
    backgroundColor: c.brandLime,
  },
  introTitle: { ...texts.section, color: c.white },
  introText: {
    ...texts.body,
    lineHeight: 18,
    color: '#C9D8EA',
    __keltoFixedColors: true,
  },
  review: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  reviewTile: {
    width: 38,
    height: 38,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 13,
    backgroundColor: c.softLime,
  },
  reviewTitle: { ...texts.strong, color: c.text },
  reviewValue: { ...texts.body, lineHeight: 18, color: c.muted },
}));
