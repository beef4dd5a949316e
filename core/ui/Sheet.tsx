import { type ReactNode, useRef } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createSideStyleSheet, useSideThemed } from '@/core/theme/side';

import { ANNOUNCED_ERROR } from './announced';
import { CloseButton } from './CloseButton';
import { SheetLayer } from './SheetLayer';
import { texts } from './texts';

interface Props {
  open: boolean;
  title: string;
  eyebrow?: string;
  caption?: string;
  /** The label of the close button, if "Cerrar" alone says too little. */
  closeLabel?: string;
  /** While an action runs, only the phone's back button closes the sheet. */
  busy?: boolean;
  /** A stray tap beside the sheet doesn't close it; the cross does. */
  ignoresVeil?: boolean;
  onClose: () => void;
  children: ReactNode;
  /** A failure to show below the content. It is scrolled into sight. */
  failure?: string;
  /** Stays visible below the scrolling content. */
  footer?: ReactNode;
}

/** A sheet that slides up from the bottom, over a veil. Long content scrolls. */
export function Sheet({ open, title, busy = false, ignoresVeil, onClose, ...content }: Props) {
  const isHeld = busy || ignoresVeil;
  return (
    <SheetLayer open={open} title={title} arrival="slide" busy={isHeld} onClose={onClose}>
      <Page title={title} busy={busy} onClose={onClose} {...content} />
    </SheetLayer>
  );
}

function Page(props: Omit<Props, 'open' | 'ignoresVeil'>) {
  const { eyebrow, title, caption, closeLabel, busy, onClose, children, footer, failure } = props;
  const { styles } = useSideThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  const page = useRef<ScrollView>(null);
  return (
    <>
      <View style={styles.handle} />
      <View style={styles.head}>
        <View style={styles.words}>
          {!!eyebrow && <Text style={styles.eyebrow}>{eyebrow}</Text>}
          <Text accessibilityRole="header" maxFontSizeMultiplier={1.4} style={styles.title}>
            {title}
          </Text>
          {!!caption && <Text style={styles.caption}>{caption}</Text>}
        </View>
        <CloseButton label={closeLabel} disabled={busy} onPress={onClose} />
      </View>
      <ScrollView
        ref={page}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        style={styles.scroll}
        contentContainerStyle={[styles.content, { paddingBottom: footer ? 14 : 18 + bottom }]}
      >
        {children}
        {!!failure && (
          <Text
            {...ANNOUNCED_ERROR}
            onLayout={() => page.current?.scrollToEnd()}
            style={styles.failure}
          >
            {failure}
          </Text>
        )}
      </ScrollView>
      {footer && <View style={[styles.footer, { paddingBottom: 14 + bottom }]}>{footer}</View>}
    </>
  );
}

const sheet = createSideStyleSheet((c) => ({
  handle: {
    alignSelf: 'center',
    width: 42,
    height: 5,
    marginTop: 9,
    marginBottom: 10,
    borderRadius: 3,
    backgroundColor: c.line,
  },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginBottom: 14,
    paddingHorizontal: 18,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.title, color: c.text },
  caption: { ...texts.body, color: c.muted },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 12, paddingHorizontal: 18 },
  failure: {
    ...texts.label,
    lineHeight: 18,
    padding: 12,
    borderRadius: 14,
    color: c.text,
    backgroundColor: c.dangerSoft,
  },
  footer: {
    gap: 8,
    paddingTop: 12,
    paddingHorizontal: 18,
    borderTopWidth: 1,
    borderTopColor: c.line,
  },
}));
