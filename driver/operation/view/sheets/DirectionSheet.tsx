import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Sheet } from '@/core/ui/Sheet';
import { Spinner } from '@/core/ui/Spinner';
import { SwitchIcon } from '@/core/ui/SwitchIcon';
import { texts } from '@/core/ui/texts';
import { hasCommitments } from '@/driver/journey/figures';
import type { WorkZone } from '@/driver/journey/workZones';
import { useTones } from '@/driver/kit/useTones';

import { directionName } from '../../figures';
import type { OperationState } from '../../state';
import { useActions, useOperation } from '../operationContext';

const mayChoose = (state: OperationState) =>
  !state.directionIsBusy && !state.busy && !hasCommitments(state);

/** Lets the driver change to the other direction of the same trayecto. */
export function DirectionSheet() {
  const { styles } = useThemed(sheet);
  const { closeSheet } = useActions();
  const isChanging = useOperation(({ directionIsBusy }) => directionIsBusy);
  const isBound = useOperation(hasCommitments);
  const name = useOperation(directionName);
  const chosen = useOperation(({ chosenDirection }) => chosenDirection);
  return (
    <Sheet
      open
      eyebrow="MISMO TRAYECTO · MISMA JORNADA"
      title="Cambiar sentido"
      busy={isChanging}
      footer={chosen && <ConfirmButton zone={chosen} />}
      onClose={() => {
        if (!isChanging) closeSheet();
      }}
    >
      <AutomaticRow />
      <Text style={styles.text}>
        Vas hacia {name}. También puedes elegir el sentido manualmente, sin cerrar la jornada.
      </Text>
      {isBound && <Commitments />}
      <Choices />
      {chosen && (
        <View>
          <Text style={styles.strong}>Continuar hacia {chosen.name}</Text>
          <Text style={styles.text}>
            Cambiarás el destino operativo sin finalizar la jornada. No debes tener pasajeros ni
            paradas pendientes.
          </Text>
        </View>
      )}
      <Text style={styles.note}>
        KELTO confirmará el cambio. Tu jornada, tarifas y pagos se mantienen.
      </Text>
    </Sheet>
  );
}

function AutomaticRow() {
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  const { toggleAutoDirection } = useActions();
  const isOn = useOperation(({ journey }) => journey?.autoDirectionEnabled === true);
  const isDisabled = useOperation((state) => state.directionIsBusy || !state.online);
  return (
    <Press
      accessibilityRole="switch"
      aria-checked={isOn}
      disabled={isDisabled}
      onPress={toggleAutoDirection}
      style={styles.row}
    >
      <View style={styles.words}>
        <Text maxFontSizeMultiplier={1.3} style={styles.strong}>
          Detectar sentido automáticamente
        </Text>
        <Text maxFontSizeMultiplier={1.3} style={styles.text}>
          Al iniciar el regreso por el extremo autorizado, KELTO cambia de sentido si no tienes
          compromisos pendientes.
        </Text>
      </View>
      <SwitchIcon isOn={isOn} size={40} color={isOn ? tones.good : colors.muted} />
    </Press>
  );
}

function Commitments() {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  return (
    <View style={styles.warning}>
      <Icon name="people" size={24} color={tones.attention} />
      <Text style={[styles.text, styles.words]}>
        Tienes pasajeros o paradas comprometidas. Complétalas antes de cambiar de sentido.
      </Text>
    </View>
  );
}

function Choices() {
  const { styles, colors } = useThemed(sheet);
  const choices = useOperation(({ directionChoices }) => directionChoices);
  const isLoading = useOperation(({ directionsAreLoading }) => directionsAreLoading);
  if (isLoading) return <Spinner size="large" color={colors.navy} />;
  if (choices.length === 0) {
    return (
      <Text style={styles.text}>
        No hay otro destino disponible en este trayecto. Revisa tu conexión o contacta a soporte
        KELTO.
      </Text>
    );
  }
  return choices.map((zone) => <Choice key={zone.id} zone={zone} />);
}

function Choice({ zone }: { zone: WorkZone }) {
  const { styles, colors } = useThemed(sheet);
  const { chooseDirection } = useActions();
  const isChosen = useOperation(({ chosenDirection }) => chosenDirection?.id === zone.id);
  const isPossible = useOperation(mayChoose);
  return (
    <Press
      aria-selected={isChosen}
      disabled={!isPossible}
      disabledOpacity={0.5}
      onPress={() => chooseDirection(zone)}
      style={[styles.row, isChosen && styles.chosen]}
    >
      <Icon name="return-down-back" size={24} color={colors.text} />
      <View style={styles.words}>
        <Text style={styles.strong}>Hacia {zone.name}</Text>
        <Text numberOfLines={1} style={styles.text}>
          {zone.subtitle || 'Regreso por el mismo trayecto'}
        </Text>
      </View>
      <Icon
        name={isChosen ? 'checkmark-circle' : 'chevron-forward'}
        size={22}
        color={colors.text}
      />
    </Press>
  );
}

function ConfirmButton({ zone }: { zone: WorkZone }) {
  const { changeDirection } = useActions();
  const isChanging = useOperation(({ directionIsBusy }) => directionIsBusy);
  const isPossible = useOperation(
    (state) =>
      mayChoose(state) &&
      state.online &&
      !state.directionsAreLoading &&
      state.directionChoices.some(({ id }) => id === zone.id),
  );
  return (
    <Button
      large
      label="Confirmar sentido"
      icon="arrow-forward"
      iconSide="after"
      loading={isChanging}
      disabled={!isPossible}
      disabledOpacity={0.45}
      onPress={() => changeDirection(zone)}
    />
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    padding: 14,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  chosen: { borderColor: '#B6F000', backgroundColor: c.softLime },
  warning: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 16,
    backgroundColor: '#FFF5DC',
  },
  words: { flex: 1, minWidth: 0 },
  strong: { fontFamily: fonts.black, fontSize: 16, color: c.text },
  text: { ...texts.body, fontSize: 14.5, lineHeight: 20, color: c.text },
  note: { ...texts.note, color: c.muted },
}));
