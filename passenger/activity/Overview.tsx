import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { ActivityDashboard } from '@/domain/money';
import { SectionHeader } from '@/passenger/kit/pageKit';
import { TextLink } from '@/passenger/kit/TextLink';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { ActivityRow } from './ActivityRow';
import { Banner } from './Banner';
import { EmptyActivity } from './EmptyActivity';
import { Evolution } from './Evolution';
import { money, number } from './texts';
import { type ActivityState, entryKey } from './useActivity';

interface Props {
  activity: ActivityState;
  dashboard: ActivityDashboard;
}

/** The period's spending and trips in figures. */
export function Overview({ activity, dashboard }: Props) {
  const { styles } = useThemed(sheet);
  const { days, latestTrips, pendingCount, showMovements } = activity;
  const { summary, chart } = dashboard;
  const reviews = summary.paymentReviewCount ?? 0;
  // The service may send codes that this version of the app doesn't know.
  const isWithoutRecharges = (dashboard.incompleteSources as string[] | undefined)?.includes(
    'RECHARGES',
  );
  return (
    <>
      <Hero summary={summary} days={days} />
      {pendingCount > 0 && (
        <Banner
          tone="warning"
          icon="card-outline"
          title={`${pendingCount} ${pendingCount === 1 ? 'viaje' : 'viajes'} por pagar`}
          text="Consulta el importe y los datos del pago."
          onPress={() => showMovements('PENDING')}
        />
      )}

      <SectionHeader
        title="Últimos viajes"
        subtitle={
          latestTrips.length > 0
            ? 'Completados, pagados o pendientes'
            : 'Historial del período seleccionado'
        }
      />
      {latestTrips.map((entry) => (
        <ActivityRow key={entryKey(entry)} entry={entry} activity={activity} />
      ))}
      {latestTrips.length > 0 ? (
        <TextLink
          kind="button"
          label="Ver todos los viajes"
          onPress={() => showMovements('TRIPS')}
          style={styles.link}
        />
      ) : (
        <EmptyActivity filter="TRIPS" />
      )}

      <View style={styles.metrics}>
        <Metric
          icon="navigate-outline"
          value={`${number(summary.kilometers)} km`}
          label="Recorridos"
        />
        <Metric icon="cash-outline" value={`$${money(summary.averageFareUsd)}`} label="Por viaje" />
        <Metric
          icon="arrow-down-circle-outline"
          value={isWithoutRecharges ? '—' : `$${money(summary.totalDepositedUsd)}`}
          label="Recargas"
        />
      </View>
      {reviews > 0 && (
        <Banner
          tone="info"
          icon="time-outline"
          title={`${reviews} ${reviews === 1 ? 'pago requiere' : 'pagos requieren'} revisión`}
          text="Toca para consultar los movimientos en revisión."
          onPress={() => showMovements('REVIEW')}
        />
      )}

      <Payments rows={dashboard.paymentBreakdown} />
      <Evolution points={chart} />
      <Troubles summary={summary} />
      {latestTrips.length === 0 && (
        <TextLink
          kind="button"
          label="Ver historial de viajes"
          onPress={() => showMovements('TRIPS')}
          style={styles.link}
        />
      )}
    </>
  );
}

type Summary = ActivityDashboard['summary'];

function Hero({ summary, days }: { summary: Summary; days: number }) {
  const { styles, colors } = useThemed(sheet);
  const room = useWordRoom(125);
  const trips = summary.trips ?? 0;
  return (
    <View style={styles.hero}>
      <View style={[styles.words, room]}>
        <Text style={styles.caption}>GASTADO EN MOVILIDAD</Text>
        <Text
          numberOfLines={1}
          adjustsFontSizeToFit
          maxFontSizeMultiplier={1.5}
          style={styles.spent}
        >
          ${money(summary.totalSpentUsd)}
        </Text>
        <Text style={styles.heroText}>Bs. {money(summary.totalSpentVes)}</Text>
        <Text style={styles.heroText}>
          En los últimos {days === 365 ? '12 meses' : `${days} días`}
        </Text>
      </View>
      <View style={styles.badge}>
        <Icon name="car-sport" size={20} color={colors.onLime} />
        <Text style={styles.trips}>{trips}</Text>
        <Text style={styles.tripsText}>{trips === 1 ? 'viaje' : 'viajes'}</Text>
      </View>
    </View>
  );
}

interface FigureProps {
  icon: IconName;
  value: string;
  label: string;
}

function Metric({ icon, value, label }: FigureProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={[styles.metric, useWordRoom(84)]}>
      <Icon name={icon} size={18} color={colors.tealDark} />
      <Text
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.82}
        style={styles.metricValue}
      >
        {value}
      </Text>
      <Text numberOfLines={1} style={styles.note}>
        {label}
      </Text>
    </View>
  );
}

const PAYMENT_ICONS: Record<string, IconName> = { WALLET: 'wallet-outline', CASH: 'cash-outline' };

function Payments({ rows }: { rows: ActivityDashboard['paymentBreakdown'] }) {
  const { styles, colors } = useThemed(sheet);
  const used = rows.filter(({ trips, spentUsd }) => trips > 0 || spentUsd > 0);
  if (used.length === 0) return null;
  return (
    <>
      <SectionHeader title="Cómo pagaste" subtitle="Viajes compartidos" />
      {used.map(({ method, label, trips, spentUsd }) => (
        <View key={method} style={styles.payment}>
          <Icon
            name={PAYMENT_ICONS[method] ?? 'phone-portrait-outline'}
            size={21}
            color={colors.tealDark}
          />
          <View style={styles.words}>
            <Text style={styles.strong}>{label}</Text>
            <Text style={styles.note}>
              {trips} {trips === 1 ? 'viaje' : 'viajes'}
            </Text>
          </View>
          <Text style={styles.strong}>${money(spentUsd)}</Text>
        </View>
      ))}
    </>
  );
}

/** Cancelled trips, refunds and open support cases, if there are any. */
function Troubles({ summary }: { summary: Summary }) {
  const { styles } = useThemed(sheet);
  const { cancelledTrips = 0, totalRefundedUsd = 0, openSupportCases = 0 } = summary;
  if (!(cancelledTrips > 0 || totalRefundedUsd > 0 || openSupportCases > 0)) return null;
  return (
    <View style={styles.strip}>
      <StatusMini
        icon="close-circle-outline"
        value={String(cancelledTrips)}
        label="No completados"
      />
      <StatusMini
        icon="return-down-back-outline"
        value={`$${money(totalRefundedUsd)}`}
        label="Devuelto"
      />
      <StatusMini
        icon="help-buoy-outline"
        value={String(openSupportCases)}
        label="Casos abiertos"
      />
    </View>
  );
}

function StatusMini({ icon, value, label }: FigureProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.mini}>
      <Icon name={icon} size={17} color={colors.muted} />
      <Text style={styles.strong}>{value}</Text>
      <Text style={styles.miniLabel}>{label}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => {
  const card = {
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  };
  return {
    words: { flex: 1, minWidth: 0 },
    strong: { ...texts.strong, color: c.text },
    note: { ...texts.note, color: c.muted },
    link: { alignSelf: 'center' },

    // Dark in the light theme, too.
    hero: {
      __keltoFixedColors: true,
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      gap: 12,
      padding: 18,
      borderRadius: radius.xl,
      borderWidth: 1,
      borderColor: 'rgba(133, 184, 255, 0.28)',
      backgroundColor: c.brandNavy,
    },
    caption: { ...texts.eyebrow, color: c.lime },
    spent: { fontFamily: fonts.black, fontSize: 36, color: c.white },
    heroText: { __keltoFixedColors: true, ...texts.note, color: '#C4D3E6' },
    badge: {
      alignItems: 'center',
      minWidth: 74,
      padding: 10,
      borderRadius: radius.lg,
      backgroundColor: c.lime,
    },
    // Navy on lime in both themes.
    trips: { fontFamily: fonts.black, fontSize: 20, ...texts.onLime },
    tripsText: { ...texts.note, ...texts.onLime },

    metrics: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 8 },
    metric: { ...card, flex: 1, minWidth: 0, gap: 3, padding: 11 },
    metricValue: { fontFamily: fonts.black, fontSize: 16, color: c.text },

    payment: { ...card, flexDirection: 'row', alignItems: 'center', gap: 12, padding: 13 },
    strip: { ...card, flexDirection: 'row', paddingVertical: 12 },
    mini: { flex: 1, alignItems: 'center', gap: 2, paddingHorizontal: 4 },
    miniLabel: { ...texts.note, fontSize: 11, textAlign: 'center', color: c.muted },
  };
});
