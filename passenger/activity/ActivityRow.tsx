import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { ActivityEntry } from '@/domain/money';
import { wayToPay } from '@/domain/tripPayment';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { ActivityDetails } from './ActivityDetails';
import { activityAmount, isPendingTrip } from './entries';
import { activityVisual, dateTimeLabel, money, paymentStatusLabel, statusLabel } from './texts';
import { type ActivityState, entryKey } from './useActivity';

interface Props {
  entry: ActivityEntry;
  activity: ActivityState;
}

export function ActivityRow({ entry, activity }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { kind, status, paymentStatus } = entry;
  const room = useWordRoom(110);
  const key = entryKey(entry);
  const isOpen = activity.expanded === key;
  const { icon, ink, tile } = activityVisual(kind);
  return (
    <View style={styles.card}>
      <Press aria-expanded={isOpen} onPress={() => activity.toggle(key)} style={styles.row}>
        <View style={[styles.tile, { backgroundColor: colors[tile] }]}>
          <Icon name={icon} size={21} color={colors[ink]} />
        </View>
        <View style={[styles.words, room]}>
          <Text numberOfLines={2} style={styles.title}>
            {entry.title}
          </Text>
          {!!entry.description && (
            <Text numberOfLines={2} style={styles.note}>
              {entry.description}
            </Text>
          )}
          <View style={styles.facts}>
            <Text style={[styles.status, { color: colors[ink] }]}>{statusLabel(status, kind)}</Text>
            {kind === 'TRIP' && !!paymentStatus && (
              <Text style={[styles.note, isPendingTrip(entry) && { color: colors.warning }]}>
                {paymentStatusLabel(paymentStatus)}
              </Text>
            )}
            <Text style={styles.note}>{dateTimeLabel(entry.createdAt)}</Text>
          </View>
        </View>
        <View style={styles.side}>
          <Amount entry={entry} />
          <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={16} color={colors.muted} />
        </View>
      </Press>
      {isOpen && <ActivityDetails entry={entry} />}
    </View>
  );
}

const LEADS = { VES: 'ves', USD: 'usd', USDT: undefined } as const;

const leadOf = (method: string) =>
  LEADS[method === 'WALLET' ? 'USD' : (wayToPay(method)?.currency ?? 'USDT')];

/** A trip shows only the currency that it was paid in. Other entries show both. */
function Amount({ entry }: { entry: ActivityEntry }) {
  const { styles, colors } = useThemed(sheet);
  const { review, credit, prefix, hasUsd, hasVes } = activityAmount(entry);
  const { kind, source, amountUsd, amountVes } = entry;
  // The service may send codes that this version of the app doesn't know.
  const method: string = entry.paymentMethod ?? '';
  const lead = kind === 'TRIP' && source === 'KELTO' ? leadOf(method) : undefined;
  const strong = [
    styles.amount,
    credit && { color: colors.timelineApproaching },
    review && { color: colors.warning },
  ];
  const showsUsd = hasUsd && lead !== 'ves';
  const showsVes = hasVes && lead !== 'usd';
  if (!showsUsd && !showsVes) {
    return method === 'FREE_RIDE' ? (
      <Text style={[styles.amount, { color: colors.tealDark }]}>Gratis</Text>
    ) : (
      <Text style={styles.note}>—</Text>
    );
  }
  return (
    <>
      {showsUsd && (
        <Text style={strong}>
          {prefix}${money(amountUsd)}
        </Text>
      )}
      {showsVes && (
        <Text style={lead === 'ves' ? styles.amount : styles.second}>
          {prefix}Bs. {money(amountVes)}
        </Text>
      )}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    borderRadius: radius.lg,
  },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 11, padding: 12 },
  tile: { width: 42, height: 42, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  facts: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  status: { ...texts.note, fontFamily: texts.label.fontFamily },
  side: { alignItems: 'flex-end', gap: 3, marginLeft: 'auto' },
  amount: { ...texts.strong, color: c.text },
  second: { ...texts.note, fontSize: 11, textAlign: 'right', color: c.muted },
}));
