import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { boardedPassengers, stopOnward } from '@/driver/journey/figures';

import { isOperable, newsOf, offeredGuidance, offersOf } from '../figures';
import type { WebState } from '../state';
import { useActions, useDay } from './context';

/** Shows only what matters most now. Pressing it opens the rest. */
export function CollapsedDock() {
  const { styles, colors } = useThemed(sheet);
  const { toggleExpanded } = useActions();
  const expanded = useDay((state) => state.expanded);
  // The open panel itself shows that an action is running.
  const isWaiting = useDay((state) => state.busy && !state.expanded);
  const [icon, kicker, title, line] = useDay(dockOf);
  return (
    <Press aria-expanded={expanded} onPress={toggleExpanded} style={styles.dock}>
      <View style={styles.icon}>
        {isWaiting ? (
          <Spinner color={colors.onLime} />
        ) : (
          <Icon name={icon} size={22} color={colors.onLime} />
        )}
      </View>
      <View style={styles.words}>
        <Text style={styles.kicker}>{kicker}</Text>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        <Text numberOfLines={2} style={styles.line}>
          {line}
        </Text>
      </View>
      <Icon name={expanded ? 'chevron-down' : 'chevron-up'} size={24} color={colors.text} />
    </Press>
  );
}

function dockOf(state: WebState): [IconName, string, string, string] {
  if (state.operation?.receivingBlocked) {
    return [
      'pause',
      'SOLICITUDES PAUSADAS',
      'Sin pasajeros nuevos',
      // Drivers can only leave this page during a break.
      newsOf(state) || 'Tu deuda llegó a su límite. Pausa y págala en Inicio.',
    ];
  }
  return [
    iconOf(state),
    isOperable(state) ? modeOf(state) : 'OPERACIÓN EN ESPERA',
    titleOf(state),
    lineOf(state),
  ];
}

function modeOf({ journey, autopilot }: WebState): string {
  if (journey?.manualFull) return 'UNIDAD LLENA';
  return autopilot ? 'AUTOPILOTO ACTIVO' : 'SELECCIÓN MANUAL';
}

function iconOf({ journey, guidance, autopilot }: WebState): IconName {
  if (journey?.nextStop) return 'navigate';
  if (guidance?.status === 'REPOSITIONING') return 'compass-outline';
  return autopilot ? 'sparkles' : 'people-outline';
}

function titleOf(state: WebState): string {
  const { journey, guidance } = state;
  const stop = stopOnward(state) ?? journey?.nextStop;
  if (stop) {
    return `${stop.type === 'PICKUP' ? 'Recoger' : 'Dejar'}: ${stop.label || 'Próxima parada'}`;
  }
  if (guidance?.status === 'REPOSITIONING') return `Ve hacia ${guidance.originZone.name}`;
  if (offeredGuidance(state)) return 'Nueva dirección recomendada';
  if (boardedPassengers(state).length > 0) return 'En recorrido';
  return `${offersOf(state).length} pasajeros compatibles`;
}

function lineOf(state: WebState): string {
  // The title doesn't mention new requests with passengers aboard or a next stop, and the open panel
  // may be scrolled away from them. They come before messages, which the page also shows elsewhere.
  const { length: count } = offersOf(state);
  if (count > 0) {
    const [what, it] = count === 1 ? ['1 solicitud', 'la'] : [`${count} solicitudes`, 'las'];
    return `${what} · ${state.expanded ? `Revísa${it} abajo` : `Toca para ver${it}`}`;
  }
  const news = newsOf(state);
  if (news) return news;
  // Drivers forget to open the seats again. A lost connection comes first, and so
  // does a screen that may turn off.
  if (state.journey?.manualFull && state.awake && isOperable(state)) {
    return 'Sin pasajeros nuevos. Abre los cupos cuando haya puestos.';
  }
  const screen = state.awake ? 'Pantalla activa' : 'Mantén la pantalla encendida';
  return `${screen} · ${connectionOf(state)}`;
}

function connectionOf(state: WebState): string {
  if (isOperable(state)) return 'Conexión con KELTO';
  // The page also rests while it loads the result of an action.
  return state.busy ? 'Esperando respuesta de KELTO' : 'Recuperando GPS / conexión';
}

const sheet = createThemedStyleSheet((c) => ({
  dock: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 70,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderTopColor: c.line,
    backgroundColor: c.surface,
  },
  icon: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 42,
    height: 42,
    borderRadius: 14,
    backgroundColor: c.lime,
  },
  words: { flex: 1, minWidth: 0, gap: 1 },
  kicker: { ...texts.eyebrow, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 17, color: c.text },
  line: { ...texts.body, color: c.muted },
}));
