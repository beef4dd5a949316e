import { type ReactNode, useEffect, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press, type PressProps } from '@/core/ui/Press';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';
import { featuredNotice, stopNoticePassengers } from '@/driver/journey/figures';
import { type Tone, useTones } from '@/driver/kit/useTones';

import { isKnown } from '../figures';
import { canAct, isOffRoute } from '../gate';
import type { OperationState } from '../state';
import { lookOf, type ToastTone } from '../toast';
import { newsOf } from './newsOf';
import { useActions, useOperation } from './operationContext';

const TONES: Record<ToastTone, Tone> = {
  info: 'info',
  success: 'good',
  warning: 'attention',
  danger: 'bad',
};

/** The message bar. It shows only what is most urgent, and the map below it never moves. */
export function MessageBar() {
  const { styles } = useThemed(sheet);
  const kind = useOperation(newsOf);
  return <View style={styles.line}>{LINES[kind]}</View>;
}

/**
 * Makes screen readers announce a row when it appears. It must be set on the row itself, because
 * they don't read buttons as part of the view around them.
 */
const READ_ALOUD = { accessibilityLiveRegion: 'polite' } as const;

function PaymentNews() {
  const tones = useTones();
  const { selectPassenger } = useActions();
  const alert = useOperation(({ paymentAlerts }) => paymentAlerts[0]);
  const mayRead = useOperation(canAct);
  if (!alert) return null;
  return (
    <Row
      {...READ_ALOUD}
      tone="success"
      picture={<ProfileAvatar name={alert.name} uri={alert.avatarUrl} size={34} />}
      title={`Pago confirmado · ${alert.name}`}
      text={`${alert.method} · ${alert.amount} · No cobrar efectivo`}
      end={<Icon name="checkmark-circle" size={24} color={tones.good} />}
      accessibilityLabel="Pago confirmado. Revisa el aviso al detenerte"
      onPress={() => mayRead && selectPassenger(null)}
    />
  );
}

function StopNews() {
  const { colors } = useThemed(sheet);
  const { selectPassenger } = useActions();
  const passenger = useOperation(featuredNotice);
  const count = useOperation((state) => stopNoticePassengers(state).length);
  const mayRead = useOperation(canAct);
  if (!passenger) return null;
  return (
    <Row
      {...READ_ALOUD}
      tone="warning"
      icon="notifications"
      title={noticeTitle(count, passenger.passengerName)}
      text={mayRead ? 'Ver aviso y estado del pago' : 'Revisa al detenerte en un lugar seguro'}
      end={<Icon name="chevron-forward" size={22} color={colors.muted} />}
      accessibilityLabel="Ver parada solicitada"
      onPress={() => selectPassenger(passenger.requestId)}
    />
  );
}

const noticeTitle = (count: number, name: string) =>
  ['Parada solicitada', ...(count > 1 ? [count] : []), name || 'Pasajero'].join(' · ');

function Toast() {
  const { colors } = useThemed(sheet);
  const { dismissToast } = useActions();
  const toast = useOperation((state) => state.toast);
  if (!toast) return null;
  const { text } = toast;
  const { tone, icon, title } = lookOf(toast);
  return (
    <Row
      {...(tone === 'danger' ? ANNOUNCED_ERROR : READ_ALOUD)}
      tone={tone}
      icon={icon}
      title={title}
      text={text}
      lines={3}
      end={<Icon name="close" size={22} color={colors.muted} />}
      accessibilityLabel={`${title}. ${text}. Cerrar aviso`}
      onPress={dismissToast}
    />
  );
}

function Status() {
  const isWaiting = useLongWait();
  return <Row {...useOperation((state) => statusOf(state, isWaiting))} />;
}

/** Most answers come sooner. The message bar doesn't change for them, or it would flicker. */
const SOON_MS = 800;

/** Whether the driver's last action is still waiting for the service after a moment. */
function useLongWait(): boolean {
  // While a question is open, the action waits for the driver.
  const busy = useOperation((state) => state.busy && !state.question);
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    if (!busy) return undefined;
    const timer = setTimeout(() => setIsLong(true), SOON_MS);
    return () => {
      clearTimeout(timer);
      setIsLong(false);
    };
  }, [busy]);
  return isLong;
}

function statusOf(
  state: OperationState,
  isWaiting: boolean,
): Pick<RowProps, 'tone' | 'icon' | 'title' | 'text'> {
  const isOff = isOffRoute(state);
  if (!state.online) {
    return {
      tone: 'warning',
      icon: 'cloud-offline',
      title: 'Sin conexión',
      text: `${state.pendingChanges} cambios pendientes de confirmar.${isOff ? ' · Fuera del recorrido.' : ''}`,
    };
  }
  if (isOff) {
    return {
      tone: 'warning',
      icon: 'navigate-circle',
      title: 'Fuera del recorrido',
      text: 'Conserva la navegación y vuelve al recorrido autorizado.',
    };
  }
  if (state.requestsAreStale || !isKnown(state)) {
    return {
      tone: 'warning',
      icon: 'warning',
      title: 'Solicitudes sin actualizar',
      text: 'Reintentando conexión. Las paradas confirmadas se conservan.',
    };
  }
  // Some buttons close their sheet at once, and nothing else would show that they were pressed.
  if (isWaiting) {
    return {
      tone: 'info',
      icon: 'time',
      title: 'Un momento…',
      text: 'Esperando la respuesta de Kelto.',
    };
  }
  if (state.operation?.unit.status === 'PAUSED') {
    return {
      tone: 'warning',
      icon: 'pause-circle',
      title: 'Operación en pausa',
      text: 'No recibes pasajeros nuevos hasta que reanudes.',
    };
  }
  // On a low screen with a next stop, nothing else shows it, and drivers forget to open the seats.
  if (state.journey?.manualFull) {
    return {
      tone: 'warning',
      icon: 'ban',
      title: 'Unidad llena',
      text: 'Sin pasajeros nuevos. Abre los cupos cuando haya puestos.',
    };
  }
  return {
    tone: 'success',
    icon: 'checkmark-circle',
    title: 'Operación activa',
    text: 'Sin avisos pendientes.',
  };
}

const LINES = {
  payment: <PaymentNews />,
  notice: <StopNews />,
  toast: <Toast />,
  status: <Status />,
};

interface RowProps extends Omit<PressProps, 'children' | 'style'> {
  tone: ToastTone;
  icon?: IconName;
  picture?: ReactNode;
  title: string;
  text: string;
  lines?: number;
  end?: ReactNode;
}

function Row({
  tone,
  icon = 'information-circle',
  picture,
  title,
  text,
  lines = 2,
  end,
  ...press
}: RowProps) {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const look = [styles.row, tone !== 'info' && styles[tone]];
  const content = (
    <>
      {picture ?? <Icon name={icon} size={28} color={tones[TONES[tone]]} />}
      <View style={styles.words}>
        <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.title}>
          {title}
        </Text>
        <Text numberOfLines={lines} maxFontSizeMultiplier={1.2} style={styles.text}>
          {text}
        </Text>
      </View>
      {end}
    </>
  );
  return press.onPress ? (
    <Press {...press} style={look}>
      {content}
    </Press>
  ) : (
    <View accessible style={look}>
      {content}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  // Two lines fit above the map. A longer message covers its top instead of pushing it down.
  line: { zIndex: 5, height: 62, marginHorizontal: 8, marginTop: 6, marginBottom: 8 },
  row: {
    ...bordered(c),
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    minHeight: 62,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    paddingHorizontal: 14,
    paddingVertical: 4,
    borderRadius: 18,
  },
  success: { backgroundColor: c.successSoft, borderColor: '#BFE5CF' },
  warning: { backgroundColor: c.warningSoft, borderColor: '#F3D9A0' },
  danger: { backgroundColor: c.dangerSoft, borderColor: '#F3BDBD' },
  words: { flex: 1, minWidth: 0, gap: 1 },
  title: { ...texts.strong, fontSize: 15, color: c.text },
  text: { ...texts.body, fontSize: 13.5, lineHeight: 17, color: c.text },
}));
