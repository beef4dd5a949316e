/*
 * Puts the support page together: header, payment report, error, tabs, the open conversation, and
 * two sheets on top. One call of `useDriverSupport` holds the cases, the selection, the unsent
 * texts and the errors, and its parts are handed down to the children. Their presses call back
 * into that hook, which sends, selects or reads again, and the page redraws from the result. Only
 * whether the payment report is open is kept here.
 */
import { useState } from 'react';
import { KeyboardAvoidingView, ScrollView, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import type { SupportTicket } from '@/domain/messages';
import { DriverUnpaidReports } from '@/driver/dispatch/unpaid/DriverUnpaidReports';
import { PageHeader } from '@/driver/kit/PageHeader';

import { Conversation } from './Conversation';
import { NewTicketSheet } from './NewTicketSheet';
import { activeText } from './supportTexts';
import { useDriverSupport } from './useDriverSupport';

/** The driver's conversations with Kelto's staff. */
export function SupportScreen() {
  const { styles, colors } = useThemed(sheet);
  // Call this hook once for the page and pass its result on. A second call would have its own
  // selected case and its own unsent texts.
  const support = useDriverSupport();
  // `error` holds a failed action first, or else a failed read with nothing to show in its place.
  // Pressing the error clears the former and hides the latter; a hidden read error stays hidden
  // until its text changes or the read succeeds and a later one fails.
  const { tickets, selected, error, newTicket } = support;
  const [isReporting, setIsReporting] = useState(false);

  // `isLoading` ends with the first answer or the first failure, so a list that can't be read
  // still leads to the page, with its error and the button for a new case. Keep hooks above this
  // return, as React needs the same ones on every render.
  if (support.isLoading) {
    return (
      <View style={[styles.page, styles.middle]}>
        <Spinner size="large" color={colors.navy} />
        <Text style={styles.note}>Abriendo soporte…</Text>
      </View>
    );
  }
  // The key gives each case a fresh Conversation, so nothing held inside its components passes to
  // the next case; the unsent text survives because the hook holds it. The tabs need at least two
  // cases, as a single one is selected by the hook. In NewTicketSheet, `busy` must follow the
  // spread, or the form's own flag would replace the one that also covers messages.
  return (
    <SafeAreaView style={styles.page}>
      <KeyboardAvoidingView behavior="padding" style={styles.fill}>
        <PageHeader eyebrow="SOPORTE KELTO" title="Chat con soporte" note={activeText(tickets)}>
          <IconButton icon="add" label="Nueva conversación" onPress={newTicket.open} />
        </PageHeader>
        <Press onPress={() => setIsReporting(true)} style={styles.report}>
          <Icon name="wallet-outline" size={20} color={colors.tealDark} />
          <Text style={[styles.fill, styles.reportText]}>Reportar pago pendiente</Text>
          <Icon name="chevron-forward" size={18} color={colors.muted} />
        </Press>
        {!!error && (
          <Press
            {...ANNOUNCED_ERROR}
            accessibilityHint="Toca para cerrar"
            onPress={support.clearError}
            style={styles.error}
          >
            <Icon name="alert-circle" size={19} color={colors.danger} />
            <Text style={styles.errorText}>{error}</Text>
          </Press>
        )}
        {tickets.length > 1 && (
          <Tabs tickets={tickets} selected={selected} onSelect={support.select} />
        )}
        {selected ? (
          <Conversation key={selected} {...support} />
        ) : (
          <ScrollView style={styles.fill} contentContainerStyle={[styles.whole, styles.middle]}>
            <Icon name="chatbubbles-outline" size={46} color={colors.muted} />
            <Text style={styles.title}>Habla con soporte</Text>
            <Text style={[styles.note, styles.centred]}>
              Cuéntanos qué necesitas. La conversación quedará guardada aquí.
            </Text>
            <Button label="Iniciar conversación" onPress={newTicket.open} style={styles.start} />
          </ScrollView>
        )}
      </KeyboardAvoidingView>
      <NewTicketSheet {...newTicket} busy={support.busy} />
      <DriverUnpaidReports
        open={isReporting}
        onClose={() => setIsReporting(false)}
        onReported={support.showReported}
      />
    </SafeAreaView>
  );
}

/**
 * `selected` may be an id that `tickets` lacks: `showReported` selects a case before the list is
 * read again. No tab is highlighted until then.
 */
interface TabsProps {
  tickets: readonly SupportTicket[];
  selected: string;
  onSelect: (id: string) => void;
}

/**
 * With `handled`, a press on a tab selects it even while the keyboard is open, instead of just
 * closing the keyboard.
 */
function Tabs({ tickets, selected, onSelect }: TabsProps) {
  const { styles } = useThemed(sheet);
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.tabs}
      contentContainerStyle={styles.tabRow}
    >
      {tickets.map(({ id, subject, unreadCount }) => {
        const isSelected = id === selected;
        // The `!!` matters: a count of 0 would otherwise be rendered as a bare number outside a
        // Text, which React Native rejects. The badge goes away when the list is read again after
        // the conversation has loaded.
        return (
          <Press
            key={id}
            aria-selected={isSelected}
            onPress={() => onSelect(id)}
            style={[styles.tab, isSelected && styles.selectedTab]}
          >
            <Text numberOfLines={1} style={[styles.tabText, isSelected && styles.selectedTabText]}>
              {subject}
            </Text>
            {!!unreadCount && (
              <View style={styles.badge}>
                <Text style={styles.badgeText}>{unreadCount}</Text>
              </View>
            )}
          </Press>
        );
      })}
    </ScrollView>
  );
}

/**
 * `whole` lets the empty state fill the scroll view, so that `middle` can centre it, and still
 * scroll when it's taller. `tabs` has no growth, or the row would take height from the
 * conversation. In a tab of at most 180, the subject shrinks and the badge keeps its size.
 */
const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.bg },
  fill: { flex: 1, minWidth: 0 },
  middle: { alignItems: 'center', justifyContent: 'center', gap: 9, padding: 24 },
  whole: { flexGrow: 1 },
  centred: { textAlign: 'center' },
  title: { ...texts.title, color: c.text },
  note: { ...texts.body, color: c.muted },
  start: { marginTop: 8 },
  report: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    marginHorizontal: 14,
    paddingHorizontal: 13,
    borderRadius: 15,
  },
  reportText: { ...texts.strong, color: c.text },
  error: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    marginTop: 9,
    marginHorizontal: 14,
    padding: 11,
    borderRadius: 14,
    backgroundColor: c.dangerSoft,
  },
  errorText: { ...texts.label, flex: 1, lineHeight: 18, color: c.text },
  tabs: { flexGrow: 0, marginTop: 9 },
  tabRow: { gap: 8, paddingHorizontal: 14 },
  tab: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    maxWidth: 180,
    minHeight: 44,
    paddingHorizontal: 13,
    borderRadius: 14,
  },
  selectedTab: { borderColor: 'rgba(133, 184, 255, 0.28)', backgroundColor: c.brandNavy },
  tabText: { ...texts.label, flexShrink: 1, color: c.text },
  selectedTabText: { color: c.white },
  badge: {
    minWidth: 20,
    paddingHorizontal: 5,
    paddingVertical: 2,
    alignItems: 'center',
    borderRadius: 10,
    backgroundColor: c.lime,
  },
  badgeText: { ...texts.label, fontSize: 11, ...texts.onLime },
}));
