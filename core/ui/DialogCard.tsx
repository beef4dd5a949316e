import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';

import { createSideStyleSheet, fonts, useSideThemed } from '@/core/theme/side';

import { CloseButton } from './CloseButton';
import { Icon, type IconName } from './Icon';
import { Press } from './Press';
import { DIALOG_VEIL, SafeDialogModal } from './SafeDialogModal';
import { texts } from './texts';

interface Props {
  /** Read out by screen readers. */
  title: string;
  /** Called by the phone's back button, or its gesture for going back. */
  onBack: () => void;
  /** Shows a close button in the corner. */
  onClose?: () => void;
  closeLabel?: string;
  /** A value that changes with the content. New content ignores touches for a moment. */
  news?: unknown;
  children: ReactNode;
  /** Choices that stay visible below the scrolling content. */
  footer?: ReactNode;
}

/**
 * The footer's largest share of the screen: a larger one scrolls, so that the text above stays
 * readable.
 */
const MOST_FOOTER = 0.5;

/** A card in the middle of the screen, above everything else. */
export function DialogCard({ title, onBack, onClose, closeLabel, news, ...content }: Props) {
  const { children, footer } = content;
  const { styles } = useSideThemed(sheet);
  const { height } = useWindowDimensions();
  return (
    <SafeDialogModal
      visible
      transparent
      animationType="fade"
      aria-label={title}
      news={news}
      onRequestClose={onBack}
    >
      <View style={styles.veil}>
        <View accessibilityViewIsModal style={styles.card}>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            showsVerticalScrollIndicator={false}
            contentContainerStyle={styles.content}
          >
            {children}
          </ScrollView>
          {footer && (
            <ScrollView
              showsVerticalScrollIndicator={false}
              style={[styles.footer, { maxHeight: height * MOST_FOOTER }]}
              contentContainerStyle={styles.choices}
            >
              {footer}
            </ScrollView>
          )}
          {onClose && (
            <View style={styles.corner}>
              <CloseButton label={closeLabel} onPress={onClose} />
            </View>
          )}
        </View>
      </View>
    </SafeDialogModal>
  );
}

interface HeadProps {
  /** Without one, the kicker takes its place beside the close button. */
  icon?: IconName;
  kicker?: string;
  title: string;
  /**
   * The maximum number of rows for the title, so that a long name doesn't push the choices out of
   * sight.
   */
  titleLines?: number;
  text?: string;
  color?: string;
  tile?: string;
}

export function DialogHead({ icon, kicker, title, titleLines, text, color, tile }: HeadProps) {
  const { styles, colors } = useSideThemed(sheet);
  return (
    <View style={styles.head}>
      {icon && (
        <View style={[styles.icon, !!tile && { backgroundColor: tile }]}>
          <Icon name={icon} size={28} color={color ?? colors.text} />
        </View>
      )}
      {!!kicker && (
        <Text maxFontSizeMultiplier={1.3} style={[styles.kicker, !icon && styles.alone]}>
          {kicker}
        </Text>
      )}
      <Text
        accessibilityRole="header"
        numberOfLines={titleLines}
        maxFontSizeMultiplier={1.3}
        style={styles.title}
      >
        {title}
      </Text>
      {!!text && (
        <Text maxFontSizeMultiplier={1.3} style={styles.text}>
          {text}
        </Text>
      )}
    </View>
  );
}

interface ChoiceRowProps {
  icon: IconName;
  title: string;
  text?: string;
  color?: string;
  disabled?: boolean;
  disabledOpacity?: number;
  hasChevron?: boolean;
  onPress: () => unknown;
}

/** A choice with its explanation, as wide as the dialog or sheet. */
export function ChoiceRow({ icon, title, text, color, hasChevron, ...press }: ChoiceRowProps) {
  const { styles, colors } = useSideThemed(sheet);
  return (
    <Press {...press} style={styles.choice}>
      <Icon name={icon} size={24} color={color ?? colors.text} />
      <View style={styles.words}>
        <Text style={[styles.choiceTitle, !!color && { color }]}>{title}</Text>
        {!!text && <Text style={styles.choiceText}>{text}</Text>}
      </View>
      {hasChevron && <Icon name="chevron-forward" size={20} color={color ?? colors.muted} />}
    </Press>
  );
}

const sheet = createSideStyleSheet((c) => ({
  veil: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 14,
    backgroundColor: DIALOG_VEIL,
  },
  card: {
    width: '100%',
    maxWidth: 390,
    maxHeight: '96%',
    borderRadius: 26,
    overflow: 'hidden',
    backgroundColor: c.surface,
  },
  content: { gap: 12, padding: 18 },
  footer: { flexGrow: 0, flexShrink: 0, borderTopWidth: 1, borderTopColor: c.line },
  choices: { gap: 8, paddingHorizontal: 18, paddingTop: 10, paddingBottom: 14 },
  corner: { position: 'absolute', top: 12, right: 12 },
  head: { alignItems: 'center', gap: 4 },
  icon: {
    width: 56,
    height: 56,
    marginBottom: 4,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#EEF4FA',
  },
  kicker: { ...texts.eyebrow, fontSize: 12, color: c.muted },
  // As high as what the close button covers of the head, so that a long title stays below it.
  alone: { paddingTop: 8, paddingBottom: 12 },
  title: { fontFamily: fonts.black, fontSize: 22, textAlign: 'center', color: c.text },
  text: { ...texts.body, fontSize: 15, lineHeight: 21, textAlign: 'center', color: c.text },
  choice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    paddingHorizontal: 14,
    paddingVertical: 9,
    borderRadius: 16,
    backgroundColor: c.surfaceAlt,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  choiceTitle: { ...texts.strong, fontSize: 16, color: c.text },
  choiceText: { ...texts.body, lineHeight: 18, color: c.muted },
}));
