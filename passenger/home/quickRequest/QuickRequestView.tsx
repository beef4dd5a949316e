import { useRef, useState } from 'react';
import { ScrollView, Text, useWindowDimensions, View } from 'react-native';

import { createThemedStyleSheet, radius, shadow, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { MapMiddle, VehiclePoint } from '@/passenger/maps/useMapCamera';
import { ComfortIcon } from '@/passenger/routes/tracking/ComfortIcon';

import { GuardedHomeMap } from '../map/PassengerMapGuard';
import { freeSeats } from '../state/fleet';
import { regionFor } from '../state/passengerPlace';
import type { HomeOnScreen } from '../useHomeScreen';
import type { QuickArrivalMode, QuickSelection } from './quickParams';
import { quickRequestRegion } from './quickPath';
import { quickState } from './quickState';
import { useQuickRequest } from './useQuickRequest';

const NO_PADDING = { top: 0, right: 0, bottom: 0, left: 0 };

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

/** Where the passenger wants to get off, before a seat is asked for. */
export function QuickRequestView({
  home,
  selection,
}: {
  home: HomeOnScreen;
  selection: QuickSelection;
}) {
  const { styles, colors } = useThemed(sheet);
  const { height } = useWindowDimensions();
  const [mode, setMode] = useState<QuickArrivalMode>('CORRIDOR');
  const pointRef = useRef<VehiclePoint | null>(null);
  const middleRef = useRef<MapMiddle | null>(null);
  const { finish } = useQuickRequest(home);
  const asked = quickState(home, selection);
  const { unit, path, minutes, isValid } = asked;
  const words = MODES[mode];
  const isPublicDemo = selection.demo && home.demo?.session.scope === 'PUBLIC';
  const error =
    home.error || (isValid ? '' : 'La unidad ya no está disponible en la jornada seleccionada.');

  async function askForSeat() {
    if (mode === 'CORRIDOR') return finish(mode);
    const { latitude, longitude } = home.camera.shown.current;
    // The map tells where it has come to only when it stands still.
    const middle = await middleRef.current?.();
    return finish(mode, middle ?? { latitude, longitude });
  }

  return (
    <View style={styles.page}>
      <View style={styles.head}>
        <Press accessibilityLabel="Volver al mapa" onPress={home.leaveQuick} style={styles.back}>
          <Icon name="arrow-back" size={22} color={colors.text} />
        </Press>
        <View style={styles.texts}>
          <Text accessibilityRole="header" style={styles.title}>
            Solicitar puestos
          </Text>
          <Text style={styles.note}>Elige dónde quieres bajarte</Text>
        </View>
      </View>

      <View style={styles.map}>
        <GuardedHomeMap
          home={home}
          padding={NO_PADDING}
          pointRef={pointRef}
          middleRef={middleRef}
          quick={asked}
        />
        {mode === 'DIRECT' && (
          <>
            <View pointerEvents="none" style={styles.crosshair}>
              <Icon name="location" size={PIN} color={colors.blueText} />
              <View style={styles.dot} />
            </View>
            <Text pointerEvents="none" style={styles.hint}>
              Mueve el mapa hasta tu destino
            </Text>
          </>
        )}
        <View style={styles.tools}>
          {unit && (
            <Press
              accessibilityLabel="Ver vehículo"
              onPress={() =>
                home.camera.show(regionFor({ latitude: unit.lat, longitude: unit.lng }))
              }
              style={styles.tool}
            >
              <Icon name="car" size={20} color={colors.blueText} />
            </Press>
          )}
          <Press
            accessibilityLabel="Centrar mi ubicación"
            onPress={() => home.camera.show(quickRequestRegion(home.position, path))}
            style={styles.tool}
          >
            <Icon name="locate" size={20} color={colors.blueText} />
          </Press>
        </View>
      </View>

      <ScrollView
        style={[styles.scroll, { maxHeight: Math.round(Math.max(145, height * 0.52)) }]}
        contentContainerStyle={styles.panel}
      >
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
        <View accessibilityRole="radiogroup" style={styles.row}>
          {(['CORRIDOR', 'DIRECT'] as const).map((each) => (
            <Press
              key={each}
              accessibilityRole="radio"
              aria-checked={each === mode}
              onPress={() => {
                setMode(each);
                home.setError('');
              }}
              style={[styles.choice, each === mode && styles.chosen]}
            >
              <Icon name={MODES[each].icon} size={20} color={colors.blueText} />
              <View style={styles.texts}>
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
            onPress={() => finish('DIRECT')}
          />
        )}
        <Button
          large
          label={isPublicDemo ? 'Cotizar viaje DEMO' : words.action}
          disabled={!isValid}
          disabledOpacity={0.45}
          onPress={() => void askForSeat()}
        />
      </ScrollView>
    </View>
  );
}

const PIN = 40;

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1 },
  head: { flexDirection: 'row', alignItems: 'center', minHeight: 56, paddingRight: 14 },
  back: { width: 50, height: 50, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, minWidth: 0 },
  title: { ...texts.section, color: c.text },
  note: { ...texts.note, color: c.muted },
  map: { flex: 1, minHeight: 100 },
  // The dot under the pin is exactly on the middle of the map.
  crosshair: {
    position: 'absolute',
    left: 0,
    right: 0,
    top: '50%',
    marginTop: -PIN - 2,
    alignItems: 'center',
  },
  dot: { width: 5, height: 5, borderRadius: 3, backgroundColor: c.blueText },
  hint: {
    ...texts.label,
    position: 'absolute',
    top: 10,
    alignSelf: 'center',
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: radius.md,
    overflow: 'hidden',
    color: c.text,
    backgroundColor: c.surface,
  },
  tools: { position: 'absolute', right: 10, bottom: 10, gap: 8 },
  tool: {
    ...shadow,
    width: 46,
    height: 46,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 23,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  scroll: { flexGrow: 0, backgroundColor: c.surface },
  panel: {
    gap: 8,
    width: '100%',
    maxWidth: 560,
    alignSelf: 'center',
    paddingHorizontal: 14,
    paddingVertical: 10,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { ...texts.strong, color: c.text },
  facts: { ...texts.label, color: c.text },
  choice: {
    flex: 1,
    minWidth: 0,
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
