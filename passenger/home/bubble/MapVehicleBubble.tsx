import { type ComponentProps, type RefObject, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { serviceNow } from '@/core/api/serviceTime';
import { createThemedStyleSheet, radius, shadow, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { freeSeats, type HomeArrival, type HomeUnit } from '@/passenger/maps/fleet';
import type { VehiclePoint } from '@/passenger/maps/useMapCamera';
import type { TimelineMetrics } from '@/passenger/trayectos/timeline/timelineTexts';
import { ComfortIcon } from '@/passenger/trayectos/tracking/ComfortIcon';

import { CALCULATING, WRONG_SENSE } from '../state/unavailable';
import { arrivalTexts } from './bubbleTexts';
import { type Frame, vehicleCardPosition } from './cardPlacement';
import { useVehiclePoint } from './useVehiclePoint';

type ButtonProps = ComponentProps<typeof Button>;

interface Props {
  vehicle: HomeUnit;
  arrival?: HomeArrival;
  metrics?: TimelineMetrics;
  canRequest: boolean;
  unavailableReason: string;
  error?: string;
  favorite?: boolean;
  onRequest: () => void;
  onClose: () => void;
  onCustomize?: () => void;
  onChangeSense?: () => void;
  /** The button that is shown if no seat can be requested in this vehicle. */
  otherwise?: ButtonProps;
  watch?: WatchControl;
  pointRef: RefObject<VehiclePoint | null>;
  frame: Frame;
  /** How much of the map the home covers at the top and at the bottom. */
  topInset: number;
  bottomInset: number;
  onHeight: (height: number) => void;
}

/** The bell that announces when this vehicle is near. */
export interface WatchControl {
  isOn: boolean;
  isPossible: boolean;
  /**
   * Whether the vehicle can't take the passenger now, so that the bell waits for its next round.
   */
  isForNextRound: boolean;
  message: string;
  onToggle: () => void;
}

const WIDEST = 244;
const SMALLEST_FRAME = 80;
/** The largest text scale. Above it, a word wouldn't fit into its row. */
const LARGEST_WORD = 1.3;

/**
 * The card of the chosen vehicle. It follows the vehicle by itself, without rendering the map or
 * the home again.
 */
export function MapVehicleBubble(props: Props) {
  const { styles, colors } = useThemed(sheet);
  const { vehicle, arrival, canRequest, unavailableReason, error, watch, frame } = props;
  const [height, setHeight] = useState(0);
  const point = useVehiclePoint(props);
  if (frame.width < SMALLEST_FRAME || frame.height < SMALLEST_FRAME) return null;

  const width = Math.min(WIDEST, frame.width - 12);
  const { topInset, bottomInset } = props;
  const isPlaced = height > 0 && point !== undefined;
  const place = vehicleCardPosition(frame, point ?? null, width, height, topInset, bottomInset);
  const maxHeight = Math.max(SMALLEST_FRAME, frame.height - topInset - bottomInset);
  const side = place.tip ?? (place.top > topInset ? 'low' : 'high');
  const coming = arrivalTexts({ ...props, now: serviceNow() });
  const seats = freeSeats({ seatsAvailable: vehicle.seatsAvailable ?? arrival?.seatsAvailable });
  const toward = vehicle.toward || arrival?.toward;
  const code = vehicle.code || arrival?.code;
  const isExplained = [WRONG_SENSE, CALCULATING].includes(unavailableReason);
  const message = error || (!canRequest && !isExplained && unavailableReason) || watch?.message;

  function mainButton(): ButtonProps {
    if (canRequest) {
      return {
        icon: 'arrow-forward',
        iconSide: 'after',
        label: 'Solicitar',
        onPress: props.onRequest,
      };
    }
    if (props.onChangeSense) {
      return {
        kind: 'quiet',
        icon: 'swap-horizontal',
        label: 'Cambiar sentido',
        onPress: props.onChangeSense,
      };
    }
    return (
      props.otherwise ?? {
        disabled: true,
        kind: 'quiet',
        icon: 'lock-closed',
        label: 'No disponible',
      }
    );
  }
  const button = mainButton();

  return (
    <View pointerEvents="box-none" style={StyleSheet.absoluteFill}>
      <View
        onLayout={({ nativeEvent }) => {
          const next = nativeEvent.layout.height;
          if (Math.abs(next - height) < 0.5) return;
          setHeight(next);
          props.onHeight(next);
        }}
        // Hide the card until its place is known. Otherwise, it would briefly appear in the wrong
        // one.
        style={[
          styles.card,
          { width, maxHeight, left: place.left, top: place.top },
          !isPlaced && styles.unseen,
        ]}
      >
        {place.tip && (
          <View
            style={[
              styles.tip,
              { left: place.tipLeft },
              place.tip === 'up' ? { top: -5 } : { bottom: -5 },
            ]}
          />
        )}
        <View style={styles.row}>
          {props.favorite && (
            <Icon
              accessible
              accessibilityLabel="Conductor favorito"
              name="star"
              size={14}
              color={colors.warning}
            />
          )}
          <Text
            accessibilityRole="header"
            numberOfLines={1}
            maxFontSizeMultiplier={LARGEST_WORD}
            style={styles.name}
          >
            {arrival?.driverName || vehicle.driverName || code || 'Conductor KELTO'}
          </Text>
          <Icon name="locate" size={13} color={colors.muted} />
          <Text maxFontSizeMultiplier={1.1} style={styles.note}>
            {coming.isOld ? 'Última ubicación' : place.anchored ? 'Siguiendo' : 'Seleccionado'}
          </Text>
          <Press
            accessibilityLabel="Cerrar información del vehículo y detener seguimiento"
            hitSlop={10}
            onPress={props.onClose}
            style={styles.close}
          >
            <Icon name="close" size={18} color={colors.muted} />
          </Press>
        </View>
        {/* With large text, this part is taller than a small map. It scrolls, so that the
            buttons stay in sight. */}
        <ScrollView nestedScrollEnabled style={styles.facts} contentContainerStyle={styles.lines}>
          <Text numberOfLines={2} style={styles.note}>
            {[code, toward && `Hacia ${toward}`].filter(Boolean).join(' · ')}
          </Text>
          <View style={styles.row}>
            <Icon name={coming.icon} size={16} color={colors.blueText} />
            <Text numberOfLines={2} style={styles.arrival}>
              {coming.text}
            </Text>
          </View>
          {coming.distance && <Text style={styles.note}>{coming.distance}</Text>}
          <View style={styles.row}>
            <Icon name="people-outline" size={16} color={colors.muted} />
            <Text style={styles.note}>{`${seats} libres`}</Text>
            <ComfortIcon comfort={vehicle.comfort || arrival?.comfort} size={20} />
          </View>
        </ScrollView>
        {!!message && (
          <Text {...ANNOUNCED_NEWS} numberOfLines={2} style={styles.message}>
            {message}
          </Text>
        )}
        {watch?.isOn && <Text style={styles.note}>Funciona mientras usas el mapa.</Text>}
        <View style={styles.actions}>
          {watch && <WatchBell {...watch} />}
          {canRequest && props.onCustomize && (
            <Press
              accessibilityLabel="Personalizar destino en el mapa"
              accessibilityHint="Elegir un punto de bajada o un desvío"
              onPress={props.onCustomize}
              style={styles.tool}
            >
              <Icon name="options-outline" size={20} color={colors.blueText} />
            </Press>
          )}
          <Button {...button} maxFontSizeMultiplier={LARGEST_WORD} style={styles.main} />
        </View>
        {/* The card may appear under a finger, and it changes sides once the map has found its vehicle. */}
        <FirstMoment of={`${side} ${button.label}`} />
      </View>
    </View>
  );
}

function WatchBell({ isOn, isPossible, isForNextRound, onToggle }: WatchControl) {
  const { styles, colors } = useThemed(sheet);
  function hint(): string {
    if (isOn) return 'Aviso activo';
    if (!isPossible) return 'Aviso no disponible';
    return isForNextRound ? 'Próxima vuelta' : 'Avisarme al acercarse';
  }
  return (
    <Press
      accessibilityLabel={isOn ? 'Desactivar aviso de llegada' : 'Activar aviso de llegada'}
      accessibilityHint={hint()}
      disabled={!isPossible && !isOn}
      disabledOpacity={0.45}
      onPress={onToggle}
      style={[styles.tool, isOn && styles.toolOn]}
    >
      <Icon
        name={isOn ? 'notifications' : 'notifications-outline'}
        size={20}
        color={isOn ? colors.onLime : colors.blueText}
      />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    ...shadow,
    position: 'absolute',
    gap: 3,
    padding: 9,
    borderRadius: radius.lg,
  },
  unseen: { opacity: 0 },
  tip: {
    position: 'absolute',
    width: 10,
    height: 10,
    backgroundColor: c.surface,
    transform: [{ rotate: '45deg' }],
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  facts: { flexGrow: 0, flexShrink: 1 },
  lines: { gap: 3 },
  name: { ...texts.strong, flex: 1, minWidth: 0, color: c.text },
  close: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center' },
  note: { ...texts.note, color: c.muted },
  arrival: { ...texts.label, flex: 1, minWidth: 0, color: c.text },
  message: { ...texts.note, color: c.text },
  actions: { flexDirection: 'row', gap: 7, marginTop: 3 },
  tool: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  toolOn: { borderColor: c.lime, backgroundColor: c.lime },
  main: { flex: 1, minHeight: 44, paddingHorizontal: 8 },
}));
