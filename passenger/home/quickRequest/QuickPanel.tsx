import { ScrollView, Text, useWindowDimensions, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { freeSeats } from '@/passenger/maps/fleet';
import type { QuickArrivalMode, QuickSelection } from '@/passenger/ride/quickParams';
import { ComfortIcon } from '@/passenger/trayectos/tracking/ComfortIcon';

import type { QuickState } from './quickState';

interface Words {
  title: string;
  text: string;
  icon: IconName;
  help: string;
  action: string;
}

const MODES: Record<QuickArrivalMode, Words> = {
  CORRIDOR: {
    title: 'En el trayecto',
    text: 'Sin desvío',
    icon: 'walk',
    help: 'Indica tu parada al conductor durante el viaje. No necesitas elegir una dirección.',
    action: 'Continuar a cotización',
  },
  DIRECT: {
    title: 'En mi destino',
    text: 'Con desvío',
    icon: 'location',
    help: 'Elige tu destino en el mapa o busca una dirección. El desvío se cotiza aparte.',
    action: 'Cotizar este destino',
  },
};

interface Props {
  selection: QuickSelection;
  asked: QuickState;
  mode: QuickArrivalMode;
  onMode: (mode: QuickArrivalMode) => void;
  /** Why the request couldn't go on, or an empty text. */
  error: string;
  isPublicDemo: boolean;
  onSearchAddress: () => void;
  onAsk: () => void;
}

/** The chosen vehicle, and the choice of where to get off. */
export function QuickPanel(props: Props) {
  const { selection, asked, mode, isPublicDemo } = props;
  const { styles, colors } = useThemed(sheet);
  const { height } = useWindowDimensions();
  const { unit, minutes, isValid } = asked;
  const words = MODES[mode];
  const error =
    props.error || (isValid ? '' : 'La unidad ya no está disponible en la jornada seleccionada.');
  return (
    <View style={[styles.panel, { maxHeight: Math.round(Math.max(145, height * 0.52)) }]}>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.part}>
        <View style={styles.row}>
          <View style={styles.texts}>
            <Text style={styles.name}>{selection.name}</Text>
            <Text style={styles.note}>
              {selection.code + (unit?.toward ? ` · Hacia ${unit.toward}` : '')}
            </Text>
          </View>
          <ComfortIcon comfort={unit?.comfort} size={24} />
        </View>
        <Text style={styles.facts}>
          {`${unit ? freeSeats(unit) : 0} puestos libres`}
          {minutes !== null && minutes >= 0 && ` · ${Math.ceil(minutes)} min aprox.`}
        </Text>
        <Text style={styles.name}>¿Dónde te bajas?</Text>
        <View accessibilityRole="radiogroup" style={styles.choices}>
          {(['CORRIDOR', 'DIRECT'] as const).map((each) => (
            <Press
              key={each}
              accessibilityRole="radio"
              aria-checked={each === mode}
              onPress={() => props.onMode(each)}
              style={[styles.choice, each === mode && styles.chosen]}
            >
              <Icon name={MODES[each].icon} size={20} color={colors.blueText} />
              <View style={styles.words}>
                <Text style={styles.name}>{MODES[each].title}</Text>
                <Text style={styles.note}>{MODES[each].text}</Text>
              </View>
            </Press>
          ))}
        </View>
        <Text style={styles.note}>{words.help}</Text>
        <View style={styles.row}>
          <Icon name="information-circle-outline" size={17} color={colors.muted} />
          <Text style={[styles.note, styles.texts]}>
            Recogida en el trayecto. Desvío de recogida solo con 4 puestos o viaje privado.
          </Text>
        </View>
      </ScrollView>
      {/* These stay in sight, however much text scrolls above them. */}
      <View style={styles.part}>
        {error !== '' && (
          <Text {...ANNOUNCED_NEWS} style={styles.error}>
            {error}
          </Text>
        )}
        {mode === 'DIRECT' && (
          <Button
            kind="quiet"
            icon="search"
            label="Buscar dirección"
            disabled={!isValid}
            onPress={props.onSearchAddress}
          />
        )}
        <Button
          large
          label={isPublicDemo ? 'Cotizar viaje DEMO' : words.action}
          disabled={!isValid}
          disabledOpacity={0.45}
          onPress={props.onAsk}
        />
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  texts: { flex: 1, minWidth: 0 },
  note: { ...texts.note, color: c.muted },
  panel: { gap: 8, paddingHorizontal: 14, paddingVertical: 10, backgroundColor: c.surface },
  scroll: { flexGrow: 0, flexShrink: 1 },
  part: { gap: 8, width: '100%', maxWidth: 532, alignSelf: 'center' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { ...texts.strong, color: c.text },
  facts: { ...texts.label, color: c.text },
  // With large text, they are one below the other.
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  words: { flexShrink: 1 },
  choice: {
    flexGrow: 1,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 56,
    paddingHorizontal: 10,
    borderRadius: radius.md,
    borderWidth: 1,
    borderColor: c.line,
  },
  chosen: { borderColor: c.limeDark, backgroundColor: c.sky },
  error: { ...texts.label, color: c.danger },
}));
