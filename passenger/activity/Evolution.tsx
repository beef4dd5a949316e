import { useRef, useState } from 'react';
import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { bordered } from '@/core/ui/bordered';
import { texts } from '@/core/ui/texts';
import type { ActivityDashboard } from '@/domain/money';
import { Choices } from '@/passenger/kit/Choices';
import { SectionHeader } from '@/passenger/kit/pageKit';

import { shortMoney } from './texts';

const METRICS = [
  { key: 'trips', label: 'Viajes' },
  { key: 'spentUsd', label: 'Gastos' },
  { key: 'depositedUsd', label: 'Recargas' },
] as const;

/** The period as a column chart. */
export function Evolution({ points }: { points: ActivityDashboard['chart'] }) {
  const { styles } = useThemed(sheet);
  const strip = useRef<ScrollView>(null);
  const [metric, setMetric] = useState<(typeof METRICS)[number]['key']>('trips');
  const values = points.map((point) => displayedNumber(point[metric]) ?? 0);
  const scale = Math.max(1, ...values);
  const word = METRICS.find(({ key }) => key === metric)?.label.toLowerCase();
  return (
    <>
      <SectionHeader title="Evolución" subtitle="Tus viajes y gastos en el período" />
      <Choices items={METRICS} value={metric} onChange={setMetric} />
      {values.some((value) => value > 0) ? (
        <ScrollView
          ref={strip}
          horizontal
          // Start with the latest columns in view.
          onContentSizeChange={() => strip.current?.scrollToEnd({ animated: false })}
          showsHorizontalScrollIndicator={false}
          style={styles.chart}
          contentContainerStyle={styles.columns}
        >
          {points.map(({ label }, index) => {
            const value = values[index] ?? 0;
            return (
              // A year has two columns with the same label.
              <View key={`${index}-${label}`} accessible style={styles.column}>
                <Text numberOfLines={1} style={styles.value}>
                  {metric === 'trips' ? value : `$${shortMoney(value)}`}
                </Text>
                <View style={styles.track}>
                  <View style={[styles.bar, { height: `${share(value, scale)}%` }]} />
                </View>
                <Text numberOfLines={1} style={styles.label}>
                  {label}
                </Text>
              </View>
            );
          })}
        </ScrollView>
      ) : (
        <Text style={styles.nothing}>No hay {word} en este período.</Text>
      )}
    </>
  );
}

const share = (value: number, scale: number) => Math.min(100, Math.max(0, (value / scale) * 100));

const sheet = createThemedStyleSheet((c) => ({
  chart: {
    ...bordered(c),
    flexGrow: 0,
    borderRadius: radius.lg,
  },
  columns: { flexGrow: 1, justifyContent: 'space-around', gap: 6, padding: 14 },
  column: { alignItems: 'center', gap: 6, minWidth: 40 },
  value: { ...texts.label, fontSize: 12, color: c.text },
  track: {
    justifyContent: 'flex-end',
    width: 18,
    height: 96,
    overflow: 'hidden',
    borderRadius: 9,
    backgroundColor: c.surfaceAlt,
  },
  bar: { width: '100%', borderRadius: 9, backgroundColor: c.blue },
  label: { ...texts.note, fontSize: 11, color: c.muted },
  nothing: { ...texts.body, paddingVertical: 18, textAlign: 'center', color: c.muted },
}));
