import { Fragment } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

import { type DriverApplicationStatus, progressOf } from './statusRules';

/** The three steps from an account to a driver. */
export function ActivationProgress({ status }: { status: DriverApplicationStatus }) {
  const { styles } = useThemed(sheet);
  const { documents, review, counter } = progressOf(status);
  const steps: StepProps[] = [
    { icon: 'person-outline', label: 'Cuenta', checked: true, current: false },
    {
      icon: 'document-text-outline',
      label: 'Documentos',
      checked: documents.isDone,
      current: documents.isCurrent,
    },
    {
      icon: 'shield-checkmark-outline',
      label: 'Revisión',
      checked: review.isDone,
      current: review.isCurrent,
    },
  ];
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text style={styles.title}>Proceso de activación</Text>
        <Text style={styles.counter}>{counter}</Text>
      </View>
      <View style={styles.steps}>
        {steps.map((step, index) => (
          <Fragment key={step.label}>
            {index > 0 && <View style={[styles.link, step.checked && styles.linkDone]} />}
            <Step {...step} />
          </Fragment>
        ))}
      </View>
    </Card>
  );
}

interface StepProps {
  icon: IconName;
  label: string;
  checked: boolean;
  current: boolean;
}

function Step({ icon, label, checked, current }: StepProps) {
  const { styles, colors } = useThemed(sheet);
  const color = checked ? colors.onLime : current ? colors.blueText : colors.muted;
  return (
    <View
      accessible
      accessibilityLabel={`${label}${checked ? ', listo' : current ? ', en curso' : ''}`}
      style={styles.step}
    >
      <View style={[styles.tile, current && styles.currentTile, checked && styles.doneTile]}>
        <Icon name={checked ? 'checkmark' : icon} size={20} color={color} />
      </View>
      <Text
        numberOfLines={2}
        maxFontSizeMultiplier={1.1}
        style={[styles.label, checked && styles.doneLabel]}
      >
        {label}
      </Text>
    </View>
  );
}

const TILE = 42;

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 13 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  title: { ...texts.section, flexShrink: 1, color: c.text },
  counter: { ...texts.label, color: c.muted },
  steps: { flexDirection: 'row', alignItems: 'flex-start' },
  link: { flex: 1, height: 3, marginTop: TILE / 2 - 1, borderRadius: 2, backgroundColor: c.line },
  linkDone: { backgroundColor: c.lime },
  step: { alignItems: 'center', gap: 6, width: 84 },
  tile: {
    width: TILE,
    height: TILE,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderRadius: 15,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  currentTile: { borderColor: c.blueText, backgroundColor: c.softBlue },
  doneTile: { borderColor: c.lime, backgroundColor: c.lime },
  label: { ...texts.label, fontSize: 12, textAlign: 'center', color: c.muted },
  doneLabel: { color: c.text },
}));
