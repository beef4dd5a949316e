/*
 * Shows a driver's earnings in four tabs, or a card with a retry button when there is no report
 * yet. The report, the error and the refreshing flag come from the parent, and refreshing goes
 * back to it through a callback. A failed refresh doesn't remove the last report: it stays on
 * screen under a warning, and the summary is told that it is stale. The selected tab lives here
 * together with the choices made inside the tabs, because changing tabs unmounts their content.
 */
import { useState } from 'react';
import { RefreshControl, ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { ScreenReveal } from '@/driver/home/kit/ScreenReveal';
import { SectionHead } from '@/driver/home/kit/SectionHead';
import { financeDateText } from '@/driver/kit/formats';
import { usePull } from '@/driver/kit/usePull';

import { EarningsTab } from './EarningsTab';
import type { FinanceReport } from './finance';
import { currentLiquidation } from './liquidations';
import { LiquidationsTab } from './LiquidationsTab';
import type { MovementFilter } from './movements';
import { MovementsTab } from './MovementsTab';
import type { Period } from './NetEarnings';
import { PayoutTab } from './PayoutTab';
import { SummaryTab } from './SummaryTab';

interface Props {
  /** The last good report. */
  finance: FinanceReport | null | undefined;
  /** Why the last refresh failed, or "" if it succeeded. */
  error: string;
  /**
   * Turns the refresh button busy and feeds the pull gesture. Without a report, it shows a spinner
   * and disables the retry button.
   */
  refreshing: boolean;
  onEditPayout: () => void;
  /**
   * Shared by the header button, the pull gesture and the summary, and by the retry button when
   * there is no report.
   */
  onRefresh: () => void;
  /** The driver came to pay, so the payment is shown first. */
  prioritizeDebtPayment?: boolean;
}

/**
 * The order of the keys is the order of the tabs. `satisfies` checks the icon names but keeps the
 * exact keys, from which `Tab` is derived.
 */
const TABS = {
  resumen: { icon: 'grid-outline', label: 'Resumen' },
  movimientos: { icon: 'swap-vertical-outline', label: 'Movimientos' },
  liquidaciones: { icon: 'receipt-outline', label: 'Liquidaciones' },
  cobro: { icon: 'phone-portrait-outline', label: 'Cobro' },
} satisfies Record<string, { icon: IconName; label: string }>;
/**
 * A key added to `TABS` gets its button by itself, but its content needs a branch of its own in
 * `Report`. Without one, the tab would stay empty.
 */
type Tab = keyof typeof TABS;

/** "Ganancias": the driver's money at a glance. */
export function BalanceView({ finance, ...props }: Props) {
  // Null and undefined are treated alike. If a report were to disappear, `Report` would unmount
  // and forget its tab and filter.
  return finance ? <Report finance={finance} {...props} /> : <NoReport {...props} />;
}

/**
 * `error` may be empty here, as before the first answer, and then a general text takes its place.
 */
function NoReport({ error, refreshing, onRefresh }: Omit<Props, 'finance'>) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Card {...ANNOUNCED_NEWS} style={styles.noReport}>
      {refreshing ? (
        <Spinner color={colors.navy} />
      ) : (
        <Icon name="wallet-outline" size={30} color={colors.muted} />
      )}
      <Text style={styles.title}>Ganancias no disponibles</Text>
      <Text style={styles.text}>{error || 'Consulta tu cuenta para ver los importes reales.'}</Text>
      <Button label="Actualizar" icon="refresh" disabled={refreshing} onPress={onRefresh} />
    </Card>
  );
}

/**
 * `error` must be exactly "" after a success, since any other value marks the summary as stale.
 * For display its final full stop is removed, because the sentence goes on: "Sin conexión."
 * becomes "Datos sin actualizar: Sin conexión. Mostrando…".
 */
function Report({
  finance,
  error,
  refreshing,
  onEditPayout,
  onRefresh,
  prioritizeDebtPayment = false,
}: Props & { finance: FinanceReport }) {
  const { styles, colors } = useThemed(sheet);
  const [tab, setTab] = useState<Tab>('resumen');
  // Kept here, so that they survive a look at another tab.
  const [period, setPeriod] = useState<Period>('today');
  const [filter, setFilter] = useState<MovementFilter>('ALL');
  // The one movement that is unfolded, or null. A single value means that opening another one
  // closes the first.
  const [expanded, setExpanded] = useState<string | null>(null);
  const pull = usePull(refreshing, onRefresh);
  // Undefined means no badge. Five movements give 5, and a missing list gives none. An open
  // liquidation counts as 1, whatever its amount.
  const badges: Partial<Record<Tab, number>> = {
    movimientos: finance.movements?.length,
    liquidaciones: currentLiquidation(finance) && 1,
  };

  return (
    <View style={styles.view}>
      <SectionHead
        large
        eyebrow="GANANCIAS"
        title="Mis ganancias"
        caption="Viajes realizados · USD"
        side={
          <IconButton
            icon="refresh-outline"
            label="Actualizar ganancias"
            size={46}
            busy={refreshing}
            onPress={onRefresh}
          />
        }
      />
      <View role="tablist" style={styles.tabs}>
        {(Object.keys(TABS) as Tab[]).map((name) => (
          <EarningsTab
            key={name}
            {...TABS[name]}
            badge={badges[name]}
            active={name === tab}
            onPress={() => setTab(name)}
          />
        ))}
      </View>
      {/* A new list for each tab starts at its top. */}
      <ScrollView
        key={tab}
        // Focusable, so that it can be scrolled with the keyboard.
        tabIndex={0}
        refreshControl={<RefreshControl {...pull} />}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        style={styles.scroll}
        contentContainerStyle={styles.content}
      >
        {!!error && (
          <View {...ANNOUNCED_NEWS} style={styles.stale}>
            <Icon name="cloud-offline-outline" size={18} color={colors.warning} />
            <Text style={styles.staleText}>
              Datos sin actualizar: {error.replace(/\.$/, '')}. Mostrando última consulta
              disponible.
            </Text>
          </View>
        )}
        {!!finance.reportGeneratedAt && (
          <Text style={styles.time}>
            Actualizado: {financeDateText(finance.reportGeneratedAt)} (Venezuela)
          </Text>
        )}
        <ScreenReveal style={styles.body}>
          {tab === 'resumen' && (
            <SummaryTab
              finance={finance}
              isStale={error !== ''}
              prioritizeDebtPayment={prioritizeDebtPayment}
              period={period}
              onPeriod={setPeriod}
              onRefresh={onRefresh}
              onLiquidations={() => setTab('liquidaciones')}
            />
          )}
          {tab === 'movimientos' && (
            <MovementsTab
              movements={finance.movements ?? []}
              filter={filter}
              onFilter={(next) => {
                // The unfolded movement may not be part of the new selection, so it is folded
                // together with the change. React applies both updates in one render.
                setFilter(next);
                setExpanded(null);
              }}
              expanded={expanded}
              onExpand={setExpanded}
            />
          )}
          {tab === 'liquidaciones' && <LiquidationsTab finance={finance} />}
          {tab === 'cobro' && <PayoutTab finance={finance} onEditPayout={onEditPayout} />}
        </ScreenReveal>
      </ScrollView>
    </View>
  );
}

/**
 * `view` and `scroll` both have `flex: 1`, which gives the list the height left under the heading
 * and the tabs. So these stay in place while the content scrolls. In `staleText` and `time`, the
 * order matters: what follows the spread text style overrides it.
 */
const sheet = createThemedStyleSheet((c) => ({
  view: { flex: 1, gap: 10 },
  tabs: {
    flexDirection: 'row',
    gap: 3,
    padding: 4,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.softBlue,
  },
  scroll: { flex: 1 },
  content: { gap: 10, paddingBottom: 18 },
  body: { gap: 12 },
  stale: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    padding: 11,
    borderRadius: 13,
    backgroundColor: c.warningSoft,
  },
  staleText: { flex: 1, ...texts.note, color: c.text },
  time: { ...texts.note, fontSize: 11, color: c.muted },
  noReport: { alignItems: 'center', gap: 8, padding: 24 },
  title: { ...texts.section, color: c.text, textAlign: 'center' },
  text: { ...texts.body, color: c.muted, textAlign: 'center', marginBottom: 6 },
}));
