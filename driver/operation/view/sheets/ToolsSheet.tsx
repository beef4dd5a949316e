/*
 * Gathers the less frequent driver actions: pausing, closing the unit to passengers, reporting,
 * changing direction and ending the shift. Labels and icons follow the shared operation state, so
 * one tile serves both directions of a toggle. Actions that work on the unit close this sheet
 * first, while those that lead to another sheet call open directly.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ChoiceRow } from '@/core/ui/DialogCard';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Sheet } from '@/core/ui/Sheet';
import { texts } from '@/core/ui/texts';
import { activePassengers } from '@/driver/journey/figures';
import { useTones } from '@/driver/kit/useTones';

import { canSettle } from '../../gate';
import { useActions, useOperation } from '../operationContext';

/** What a driver needs only a few times a day. */
export function ToolsSheet() {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const { closeSheet, open, pauseOrResume, toggleManualFull, confirmStop } = useActions();
  // With no operation loaded this is false, so the tile offers "Pausar".
  const isPaused = useOperation(({ operation }) => operation?.unit.status === 'PAUSED');
  // The strict comparison turns a missing journey into false. The tile is disabled in that case,
  // through hasJourney.
  const isFull = useOperation(({ journey }) => journey?.manualFull === true);
  const busy = useOperation((state) => state.busy);
  const hasJourney = useOperation(({ journey }) => journey !== null);
  const mayAct = useOperation(canSettle);
  const hasPassengers = useOperation((state) => activePassengers(state).length > 0);
  // Wraps an action for onPress. Closing comes first, because a closeSheet after the action could
  // shut something the action has just opened. The result is not awaited.
  const then = (action: () => unknown) => () => {
    closeSheet();
    void action();
  };
  // Active passengers change only the text under "Finalizar jornada"; the row itself is disabled
  // by busy alone.
  return (
    <Sheet open eyebrow="OPERACIÓN KELTO" title="Herramientas" onClose={closeSheet}>
      <View style={styles.tiles}>
        <Tile
          icon={isPaused ? 'play' : 'pause'}
          label={isPaused ? 'Reanudar' : 'Pausar'}
          onPress={then(pauseOrResume)}
        />
        <Tile
          icon={isFull ? 'people' : 'ban'}
          color={isFull ? tones.good : tones.bad}
          label={isFull ? 'Abrir cupos' : 'Unidad llena'}
          disabled={busy || !hasJourney}
          onPress={then(toggleManualFull)}
        />
        <Tile icon="warning" color={tones.bad} label="Reportar" onPress={() => open('incident')} />
        <Tile icon="swap-horizontal" label="Dirección" onPress={() => open('direction')} />
        {/* A late answer turns "Pausar" into "Reanudar", perhaps just under the driver's finger. */}
        <FirstMoment of={`${isPaused} ${isFull}`} />
      </View>
      <ChoiceRow
        icon="wallet"
        title="Reportar pago pendiente"
        text="Viajes ya finalizados"
        disabled={!mayAct}
        disabledOpacity={0.5}
        onPress={() => open('unpaid')}
      />
      <ChoiceRow
        icon="stop-circle"
        color={tones.bad}
        title="Finalizar jornada"
        text={hasPassengers ? 'Completa primero tus pasajeros activos' : 'Desconectar unidad'}
        disabled={busy}
        onPress={then(confirmStop)}
      />
    </Sheet>
  );
}

interface TileProps {
  icon: IconName;
  color?: string;
  label: string;
  disabled?: boolean;
  onPress: () => void;
}

/**
 * The rest props carry disabled and onPress straight to Press. Without a colour of its own, the
 * icon takes the theme's text colour.
 */
function Tile({ icon, color, label, ...press }: TileProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press {...press} style={styles.tile}>
      <Icon name={icon} size={30} color={color ?? colors.text} />
      <Text maxFontSizeMultiplier={1.2} style={styles.label}>
        {label}
      </Text>
    </Press>
  );
}

/**
 * Two tiles at 45 % leave room for the gap of 10, while a third would exceed the width and wraps.
 * flexGrow then stretches each pair across the row, which gives two columns.
 */
const sheet = createThemedStyleSheet((c) => ({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: {
    flexGrow: 1,
    flexBasis: '45%',
    minHeight: 96,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    backgroundColor: c.surfaceAlt,
  },
  label: { ...texts.strong, fontSize: 16, color: c.text },
}));
