import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { texts } from '@/core/ui/texts';
import { HorizontalPills } from '@/passenger/kit/pageKit';
import { TextLink } from '@/passenger/kit/TextLink';

import { ActivityRow } from './ActivityRow';
import { EmptyActivity } from './EmptyActivity';
import { type ActivityFilter, firstOf } from './entries';
import { type ActivityState, entryKey } from './useActivity';

const FILTERS: { key: ActivityFilter; label: string }[] = [
  { key: 'ALL', label: 'Todos' },
  { key: 'TRIPS', label: 'Viajes' },
  { key: 'RECHARGES', label: 'Recargas' },
  { key: 'REFUNDS', label: 'Devoluciones' },
  { key: 'SUPPORT', label: 'Soporte' },
  { key: 'PENDING', label: 'Por pagar' },
  { key: 'REVIEW', label: 'En revisión' },
];

/** Everything that happened in the period, day by day. */
export function History({ activity }: { activity: ActivityState }) {
  const { styles } = useThemed(sheet);
  const { filter, setFilter, count, groups, visible, showMore } = activity;
  return (
    <>
      <HorizontalPills
        items={FILTERS}
        value={filter}
        onChange={(key) => setFilter(key as ActivityFilter)}
      />
      {count === 0 ? (
        <EmptyActivity filter={filter} />
      ) : (
        <Text style={styles.count}>
          {count} {count === 1 ? 'registro disponible' : 'registros disponibles'}
        </Text>
      )}
      {firstOf(groups, visible).map(({ key, label, items }) => (
        <View key={key} style={styles.day}>
          <Text accessibilityRole="header" style={styles.label}>
            {label}
          </Text>
          {items.map((entry) => (
            <ActivityRow key={entryKey(entry)} entry={entry} activity={activity} />
          ))}
        </View>
      ))}
      {visible < count && (
        <TextLink
          kind="button"
          icon="chevron-down"
          label="Mostrar más registros"
          onPress={showMore}
          style={styles.more}
        />
      )}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  count: { ...texts.note, color: c.muted },
  day: { gap: 8 },
  label: { ...texts.strong, marginTop: 6, color: c.text },
  more: { alignSelf: 'center' },
}));
