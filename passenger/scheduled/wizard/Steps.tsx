import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { humanPlaceLabel } from '@/domain/placeLabels';
import { TextLink } from '@/passenger/kit/TextLink';

import { isBookingOpen } from '../records';
import type { Step, Wizard } from '../useWizard';
import { OptionsStep } from './OptionsStep';
import { ReviewStep } from './ReviewStep';
import { RouteStep } from './RouteStep';
import { TimeStep } from './TimeStep';

interface Props {
  wizard: Wizard;
}

const STEPS: { step: Step; name: string; label: string }[] = [
  { step: 1, name: 'Recorrido', label: 'Ruta' },
  { step: 2, name: 'Fecha y hora', label: 'Horario' },
  { step: 3, name: 'Preferencias', label: 'Opciones' },
  { step: 4, name: 'Confirmar', label: 'Revisar' },
];

/** Shows the current step. Earlier ones can be opened again. */
export function WizardTop({ wizard }: Props) {
  const { styles, colors } = useThemed(sheet);
  const current = wizard.step ?? 1;
  return (
    <View style={styles.top}>
      <View {...ANNOUNCED_NEWS} style={styles.between}>
        <Text style={styles.eyebrow}>PASO {current} DE 4</Text>
        <Text style={styles.name}>{STEPS[current - 1]?.name}</Text>
      </View>
      <View style={styles.rail}>
        {STEPS.map(({ step, name, label }) => {
          const isDone = step < current;
          const isCurrent = step === current;
          return (
            <Press
              key={step}
              accessibilityLabel={name}
              aria-selected={isCurrent}
              disabled={!isDone || wizard.busy}
              disabledOpacity={1}
              onPress={() => wizard.goTo(step)}
              style={styles.cell}
            >
              <View style={[styles.bar, (isDone || isCurrent) && styles.reached]} />
              <View style={styles.tick}>
                {isDone && <Icon name="checkmark" size={12} color={colors.green} />}
                <Text
                  numberOfLines={1}
                  maxFontSizeMultiplier={1.2}
                  style={[styles.label, isCurrent && styles.current]}
                >
                  {label}
                </Text>
              </View>
            </Press>
          );
        })}
      </View>
    </View>
  );
}

interface StepsProps extends Props {
  onRetry: () => void;
  /** Messages about what couldn't be loaded. */
  children: ReactNode;
}

export function Steps({ wizard, onRetry, children }: StepsProps) {
  const { styles, colors } = useThemed(sheet);
  const { step, wishes, isOpen, busy, rules, areRulesRead, isFirst } = wizard;
  const from = humanPlaceLabel(wishes.origin.label, 'Recogida');
  const to = humanPlaceLabel(wishes.destination.label, 'Destino');
  const Current = { 1: RouteStep, 2: TimeStep, 3: OptionsStep, 4: ReviewStep }[step ?? 1];
  return (
    <>
      {(step === 2 || step === 3) && (
        <Press
          accessibilityLabel="Editar recorrido"
          accessibilityValue={{ text: `${from} → ${to}` }}
          disabled={busy}
          onPress={() => wizard.goTo(1)}
          style={styles.trip}
        >
          <Text numberOfLines={2} style={styles.tripText}>
            {from} → {to}
          </Text>
          <Icon name="create-outline" size={17} color={colors.blueText} />
        </Press>
      )}
      {children}
      {!isOpen && (
        <View style={styles.closed}>
          <Text style={styles.closedText}>
            {isFirst
              ? 'Consultando configuración…'
              : areRulesRead
                ? 'Nuevas reservas temporalmente deshabilitadas.'
                : 'No se pudo consultar la configuración de reservas.'}
          </Text>
          {!isFirst && !areRulesRead && (
            <TextLink kind="button" label="Reintentar" onPress={onRetry} />
          )}
        </View>
      )}
      {(step === 1 || isBookingOpen(rules)) && <Current wizard={wizard} />}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  top: { gap: 6 },
  between: { flexDirection: 'row', justifyContent: 'space-between', gap: 10 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  name: { fontFamily: fonts.bold, fontSize: 12, color: c.text },
  rail: { flexDirection: 'row', gap: 6 },
  cell: { flex: 1, minHeight: 34, gap: 5, paddingTop: 2 },
  bar: { height: 4, borderRadius: 2, backgroundColor: c.muted, opacity: 0.3 },
  reached: { backgroundColor: c.lime, opacity: 1 },
  tick: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 3 },
  label: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
  current: { fontFamily: fonts.bold, color: c.text },
  trip: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 44,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 12,
  },
  tripText: { ...texts.label, flex: 1, color: c.text },
  closed: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 46,
    paddingHorizontal: 12,
    borderRadius: 12,
    backgroundColor: c.warningSoft,
  },
  closedText: { ...texts.body, flex: 1, color: c.text },
}));
