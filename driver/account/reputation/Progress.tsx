import { Image } from 'expo-image';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { Bar } from '@/driver/kit/Bar';
import { getKeltoReputationLevel } from '@/driver/kit/reputationLevels';

import {
  formatPercent,
  type KnownReputation,
  money,
  type NextTier,
  type Requirement as RequirementLine,
  requirementsOf,
  type Standing,
  tripShare,
} from './standing';

interface Props {
  reputation: KnownReputation;
  standing: Standing;
}

/** The largest font scale of a requirement, whose name and figures share a row. */
const LARGEST = 1.4;

/** The requirements of the next level, and how far the driver has come. */
export function Progress({ reputation, standing }: Props) {
  const { styles, colors } = useThemed(sheet);
  const next: NextTier | null | undefined = reputation.nextTier;
  const { tiers, position, name } = standing;
  if (!next) {
    const isTop = tiers.length > 0 && position === tiers.length;
    return (
      <Card style={styles.card}>
        <View style={styles.line}>
          <Icon name="shield-checkmark" size={24} color={colors.tealDark} />
          <Text style={[styles.name, styles.fill]}>{name}</Text>
        </View>
        <Text style={styles.note}>
          {isTop
            ? 'Has alcanzado el nivel máximo.'
            : 'Los requisitos de avance aún no están disponibles.'}
        </Text>
      </Card>
    );
  }
  const { key, label, commissionPercent } = next;
  const { badge } = getKeltoReputationLevel({ key, label, percent: commissionPercent });
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <Image source={badge} aria-hidden contentFit="contain" style={styles.badge} />
        <View style={styles.fill}>
          <Text style={styles.name}>{label || 'Próximo nivel'}</Text>
          <Text style={styles.note}>
            {`${formatPercent(commissionPercent)} comisión · ${money(next.debtLimitUsd)} límite`}
          </Text>
        </View>
      </View>
      <Bar filled={tripShare(next)} />
      {requirementsOf(next, standing, reputation.memberDays).map((requirement) => (
        <Requirement key={requirement.label} {...requirement} />
      ))}
      <Text style={styles.note}>Completa todos los requisitos para ascender.</Text>
    </Card>
  );
}

function Requirement({ label, value, done }: RequirementLine) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View
      accessible
      accessibilityLabel={`${label}: ${value}${done ? ', cumplido' : ''}`}
      style={styles.line}
    >
      <Icon
        name={done ? 'checkmark-circle' : 'ellipse-outline'}
        size={19}
        color={done ? colors.green : colors.muted}
      />
      <Text maxFontSizeMultiplier={LARGEST} style={[styles.label, styles.fill]}>
        {label}
      </Text>
      <Text maxFontSizeMultiplier={LARGEST} style={styles.value}>
        {value}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 11 },
  fill: { flex: 1, minWidth: 0 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  badge: { width: 52, height: 52 },
  name: { ...texts.section, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  label: { ...texts.body, fontSize: 14, color: c.text },
  value: { ...texts.label, flexShrink: 1, textAlign: 'right', color: c.text },
}));
