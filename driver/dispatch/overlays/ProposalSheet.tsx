import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { CloseButton } from '@/core/ui/CloseButton';
import { Icon, type IconName } from '@/core/ui/Icon';
import { DIALOG_VEIL } from '@/core/ui/SafeDialogModal';
import { SheetLayer } from '@/core/ui/SheetLayer';
import { texts } from '@/core/ui/texts';

interface Props {
  badge: string;
  icon: IconName;
  title: string;
  caption: string;
  /** Why the driver's answer failed. */
  message: string;
  /**
   * The id of the offer. Another one may replace it just when the driver is about to press a
   * button.
   */
  offer: string | null;
  onHide: () => void;
  children: ReactNode;
  /** The answer buttons, which stay in sight however long the content is. */
  actions: ReactNode;
  /** A question that covers the whole sheet. */
  question?: ReactNode;
}

/**
 * What the service proposes to a driver at work, over any screen. Its title and buttons grow only a
 * little with the phone's font size, because larger ones would hide the proposal.
 */
export function ProposalSheet({ title, offer, onHide, question, ...content }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <SheetLayer
      open
      title={title}
      arrival="fade"
      news={`${offer} ${Boolean(question)}`}
      onClose={onHide}
    >
      <Content title={title} onHide={onHide} {...content} />
      {question && (
        <View style={styles.question}>
          <View style={styles.questionCard}>{question}</View>
        </View>
      )}
    </SheetLayer>
  );
}

function Content({
  badge,
  icon,
  title,
  caption,
  message,
  onHide,
  children,
  actions,
}: Omit<Props, 'offer' | 'question'>) {
  const { styles, colors } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  return (
    <>
      <View style={styles.head}>
        <View style={styles.badge}>
          <Icon name={icon} size={14} color={colors.onLime} />
          <Text maxFontSizeMultiplier={1.2} style={styles.badgeText}>
            {badge}
          </Text>
        </View>
        <CloseButton label="Ocultar" onPress={onHide} />
      </View>
      <ScrollView tabIndex={0} style={styles.scroll} contentContainerStyle={styles.content}>
        <View style={styles.words}>
          <Text accessibilityRole="header" maxFontSizeMultiplier={1.2} style={styles.title}>
            {title}
          </Text>
          <Text maxFontSizeMultiplier={1.2} style={styles.caption}>
            {caption}
          </Text>
        </View>
        {children}
      </ScrollView>
      <View style={[styles.actions, { paddingBottom: 14 + bottom }]}>
        {!!message && (
          <Text {...ANNOUNCED_ERROR} maxFontSizeMultiplier={1.2} style={styles.message}>
            {message}
          </Text>
        )}
        {actions}
      </View>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingTop: 14,
    paddingBottom: 8,
    paddingHorizontal: 18,
  },
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingVertical: 6,
    paddingHorizontal: 11,
    borderRadius: 999,
    backgroundColor: c.lime,
  },
  badgeText: { ...texts.eyebrow, ...texts.onLime },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 14, paddingHorizontal: 18, paddingBottom: 14 },
  words: { gap: 4 },
  title: { ...texts.title, fontSize: 22, lineHeight: 28, color: c.text },
  caption: { ...texts.body, lineHeight: 19, color: c.muted },
  actions: {
    gap: 8,
    paddingTop: 12,
    paddingHorizontal: 18,
    borderTopWidth: 1,
    borderTopColor: c.line,
  },
  message: { ...texts.label, lineHeight: 18, textAlign: 'center', color: c.danger },
  question: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'center',
    padding: 18,
    backgroundColor: DIALOG_VEIL,
  },
  questionCard: { gap: 12, padding: 20, borderRadius: 24, backgroundColor: c.surface },
}));
