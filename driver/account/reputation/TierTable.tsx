import { Image } from 'expo-image';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { texts } from '@/core/ui/texts';
import { getKeltoReputationLevel } from '@/driver/kit/reputationLevels';

import {
  formatPercent,
  money,
  numberText,
  plainText,
  type ReputationTier,
  scoreText,
  type Standing,
} from './standing';

/** Don't enlarge the headings and figures: their columns have a fixed width. */
const LARGEST = 1;

/** The benefits of each level, from the first to the highest. */
export function TierTable({ standing: { tiers, percent } }: { standing: Standing }) {
  const { styles } = useThemed(sheet);
  return (
    <Card style={styles.card}>
      <Text accessibilityRole="header" style={styles.title}>
        Beneficios por nivel
      </Text>
      <View style={styles.row}>
        <Text maxFontSizeMultiplier={LARGEST} style={[styles.head, styles.fill]}>
          Nivel
        </Text>
        <Text maxFontSizeMultiplier={LARGEST} style={[styles.head, styles.percent]}>
          Comisión
        </Text>
        <Text maxFontSizeMultiplier={LARGEST} style={[styles.head, styles.limit]}>
          Deuda máx.
        </Text>
      </View>
      {tiers.map((tier) => (
        <Row
          key={`${tier.label}-${tier.percent}`}
          tier={tier}
          isCurrent={percent !== undefined && tier.percent === percent}
        />
      ))}
      <Text style={styles.note}>
        Los ascensos también requieren valoraciones, confiabilidad y antigüedad.
      </Text>
    </Card>
  );
}

function Row({ tier, isCurrent }: { tier: ReputationTier; isCurrent: boolean }) {
  const { styles } = useThemed(sheet);
  const { key, label, percent, minTrips, minScore, minRatings, minReliability, minDays } = tier;
  const { badge } = getKeltoReputationLevel({ key, label, percent });
  return (
    <View accessible style={[styles.row, isCurrent && styles.current]}>
      <Image source={badge} aria-hidden contentFit="contain" style={styles.badge} />
      <View style={styles.fill}>
        <Text style={styles.label}>{label}</Text>
        <Text style={styles.note}>
          {minTrips
            ? `${numberText(minTrips)} viajes · ${scoreText(minScore)}+`
            : 'Nivel de entrada'}
        </Text>
        {!!minRatings && (
          <Text style={styles.note}>
            {`${numberText(minRatings)} valor. · ${plainText(minReliability)}% · ${plainText(minDays)} d`}
          </Text>
        )}
        {isCurrent && <Text style={styles.own}>Tu nivel actual</Text>}
      </View>
      <Text maxFontSizeMultiplier={LARGEST} style={[styles.label, styles.percent]}>
        {formatPercent(percent)}
      </Text>
      <Text maxFontSizeMultiplier={LARGEST} style={[styles.label, styles.limit]}>
        {money(tier.debtLimitUsd)}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 6, padding: 12 },
  fill: { flex: 1, minWidth: 0 },
  title: { ...texts.section, marginBottom: 4, color: c.text },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 4,
    paddingVertical: 7,
    borderRadius: 13,
  },
  current: { backgroundColor: c.softLime },
  head: { ...texts.note, color: c.muted },
  percent: { width: 56, textAlign: 'right' },
  limit: { width: 66, textAlign: 'right' },
  badge: { width: 32, height: 32 },
  label: { ...texts.label, color: c.text },
  own: { ...texts.label, fontSize: 12, color: c.tealDark },
  note: { ...texts.note, fontSize: 11, lineHeight: 16, color: c.muted },
}));
