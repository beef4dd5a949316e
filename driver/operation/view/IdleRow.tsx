import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';

import { useColors } from '@/core/theme/driverTheme';
import { useReduceMotion } from '@/core/ui/useReduceMotion';
import { seatFigures } from '@/driver/journey/figures';

import { directionName } from '../figures';
import { DockAction, DockIcon, DockRow } from './DockRow';
import { useActions, useOperation } from './operationContext';

const NO_REQUESTS = {
  icon: 'pause',
  color: '#8A5A00',
  tile: '#FFE8B8',
  kicker: 'SOLICITUDES PAUSADAS',
  title: 'No recibirás nuevos pasajeros',
} as const;

/**
 * The dock's row when there is nothing to do but drive. It says how the unit gets its passengers.
 */
export function IdleRow() {
  const colors = useColors();
  const name = useOperation(directionName);
  const state = useOperation((each) => {
    if (each.operation?.receivingBlocked) return 'inDebt';
    if (seatFigures(each).manualFull) return 'full';
    return each.autopilot ? 'autopilot' : 'manual';
  });
  const { icon, color, tile, ...words } = {
    inDebt: { ...NO_REQUESTS, meta: 'Tu deuda llegó a su límite. Págala en Inicio' },
    full: { ...NO_REQUESTS, meta: 'Toca los cupos arriba para volver a abrirlos' },
    autopilot: {
      icon: 'sparkles',
      color: colors.onLime,
      tile: colors.lime,
      kicker: 'AUTOPILOTO ACTIVO',
      title: 'Buscando la mejor combinación',
      meta: `Kelto optimiza tu vuelta hacia ${name}`,
    } as const,
    manual: {
      icon: 'options',
      color: colors.blueText,
      tile: colors.softBlue,
      kicker: 'MODO MANUAL',
      title: 'Esperando solicitudes compatibles',
      meta: 'Tú decides cuál aceptar y cuándo',
    } as const,
  }[state];
  const scale = usePulse();
  return (
    <DockRow
      {...words}
      picture={
        <Animated.View style={{ transform: [{ scale }] }}>
          <DockIcon name={icon} color={color} tile={tile} />
        </Animated.View>
      }
    />
  );
}

/**
 * The dock's row during a break. It says that no new passengers come, so that a forgotten break
 * doesn't look like a quiet day.
 */
export function PausedRow() {
  const { pauseOrResume } = useActions();
  const busy = useOperation((state) => state.busy);
  return (
    <DockRow
      picture={<DockIcon name="pause" color="#8A5A00" tile="#FFE8B8" />}
      kicker="OPERACIÓN EN PAUSA"
      title="En pausa"
      meta="No recibes pasajeros nuevos"
      action={<DockAction word="Reanudar" icon="play" busy={busy} onPress={pauseOrResume} />}
    />
  );
}

/**
 * The dock's row until the workday has been loaded. Before that, "no passengers" would be a guess.
 */
export function UnknownRow() {
  const online = useOperation((state) => state.online);
  return (
    <DockRow
      picture={<DockIcon name="cloud-offline" color="#8A5A00" tile="#FFE8B8" />}
      kicker={online ? 'SIN ACTUALIZAR' : 'SIN CONEXIÓN'}
      title="Buscando tu jornada…"
      meta="Verás tus pasajeros y paradas cuando Kelto responda"
    />
  );
}

function usePulse() {
  const [pulse] = useState(() => new Animated.Value(0));
  const reduceMotion = useReduceMotion();
  useEffect(() => {
    if (reduceMotion) return undefined;
    const to = (toValue: number) =>
      Animated.timing(pulse, {
        toValue,
        duration: 900,
        easing: Easing.inOut(Easing.ease),
        isInteraction: false,
        useNativeDriver: true,
      });
    const loop = Animated.loop(Animated.sequence([to(1), to(0)]));
    loop.start();
    return () => loop.stop();
  }, [pulse, reduceMotion]);
  return pulse.interpolate({ inputRange: [0, 1], outputRange: [1, 1.08] });
}
