import { Image } from 'expo-image';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

import {
  formatPercent,
  type KnownReputation,
  money,
  numberText,
  ratingsText,
  type Standing,
  validNumber,
} from './standing';

interface Props {
  reputation: KnownReputation;
  standing: Standing;
}

/** The driver's level, its benefits, and the figures behind it. */
export function Level({ reputation, standing }: Props) {
  const { styles } = useThemed(sheet);
  const { name, badge, position, tiers, percent, trips, reliability, score } = standing;
  return (
    <>
      <View style={styles.hero}>
        <Image
          source={badge}
          accessibilityLabel={`Insignia ${name}`}
          contentFit="contain"
          style={styles.badge}
        />
        <View style={styles.fill}>
          <Text style={styles.eyebrow}>
            {position ? `NIVEL ${position} DE ${tiers.length}` : 'TU NIVEL KELTO'}
          </Text>
          <Text style={styles.name}>{name}</Text>
          <Text style={styles.heroText}>{ratingsText(standing)}</Text>
        </View>
      </View>
      <Card style={styles.row}>
        <Benefit
          label="Comisión actual"
          value={formatPercent(percent)}
          note={validNumber(percent) ? `Conservas ${100 - percent}%` : 'Sin datos'}
        />
        <View style={styles.divider} />
        <Benefit
          label="Límite de deuda"
          value={money(reputation.debtLimitUsd)}
          note="Capacidad operativa"
        />
      </Card>
      <Card style={styles.row}>
        <Metric icon="checkmark-circle-outline" value={numberText(trips)} label="Viajes" />
        <View style={styles.divider} />
        <Metric icon="shield-checkmark-outline" value={reliability} label="Confiabilidad" />
        <View style={styles.divider} />
        <Metric icon="star-outline" value={score} label="Calificación" />
      </Card>
    </>
  );
}

function Benefit({ label, value, note }: { label: string; value: string; note: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View accessible style={styles.cell}>
      <Text style={styles.note}>{label}</Text>
      <Text style={styles.value}>{value}</Text>
      <Text style={styles.note}>{note}</Text>
    </View>
  );
}

function Metric({ icon, value, label }: { icon: IconName; value: string; label: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View accessible style={styles.cell}>
      <Icon name={icon} size={20} color={colors.tealDark} />
      <Text style={value === 'Sin datos' ? styles.missing : styles.metric}>{value}</Text>
      <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.note}>
        {label}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1, minWidth: 0, gap: 3 },
  hero: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 15,
    padding: 17,
    borderWidth: 1,
    borderRadius: 22,
    borderColor: 'rgba(133, 184, 255, 0.28)',
    backgroundColor: c.brandNavy,
  },
  badge: { width: 92, height: 92 },
  eyebrow: { ...texts.eyebrow, color: c.brandLime },
  name: { fontFamily: fonts.black, fontSize: 22, color: c.white },
  heroText: { ...texts.body, lineHeight: 18, color: '#C9D8EA', __keltoFixedColors: true },
  row: { flexDirection: 'row', alignItems: 'stretch', gap: 10, padding: 14 },
  divider: { width: 1, backgroundColor: c.line },
  cell: { flex: 1, minWidth: 0, alignItems: 'center', gap: 3 },
  value: { fontFamily: fonts.black, fontSize: 24, color: c.text },
  metric: { ...texts.title, color: c.text },
  missing: { ...texts.label, lineHeight: 25, color: c.muted },
  note: { ...texts.note, textAlign: 'center', color: c.muted },
}));
