import { StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';

import {
  canAct,
  hasStopChange,
  isOwned,
  isPanelOpen,
  messageShown,
  passengerToCheck,
  topNotice,
} from '../figures';
import { useActions, useDay } from './context';

/**
 * The page's current message. The open panel shows it at its own top, but next to a stop change, or
 * on a phone held sideways (`isLying`), that may be scrolled out of sight.
 */
export function MessageBar({ isLying = false }) {
  const { styles } = useThemed(sheet);
  const isOpen = useDay(isPanelOpen);
  const mayBeScrolled = useDay(hasStopChange) || isLying;
  const message = useDay(messageShown);
  if (!message || (isOpen && !mayBeScrolled)) return null;
  return (
    // The open panel announces the message itself.
    <Text {...(!isOpen && ANNOUNCED_ERROR)} style={styles.message}>
      {message}
    </Text>
  );
}

/** Shows a passenger who wants to get off, who has paid, or who seems to have got off. */
export function AlertStrip() {
  const { styles } = useThemed(sheet);
  const { readNotice, selectPassenger } = useActions();
  const isOwn = useDay(isOwned);
  const notice = useDay(topNotice);
  const payment = useDay(({ paymentAlerts }) => paymentAlerts[0]);
  const toCheck = useDay(passengerToCheck);
  const mayAct = useDay(canAct);
  if (!isOwn) return null;
  const passenger = notice ?? (payment ? null : toCheck);
  if (passenger) {
    const name = passenger.passengerName || 'Pasajero';
    const title = `${notice ? 'Parada solicitada' : 'Aviso de bajada'} · ${name}`;
    return (
      <View {...ANNOUNCED_NEWS} style={[styles.strip, { backgroundColor: '#FFF2CE' }]}>
        <ProfileAvatar name={name} uri={passenger.passengerAvatarUrl} size={34} />
        <View style={styles.words}>
          <Text numberOfLines={1} style={styles.title}>
            {title}
          </Text>
          <Text style={styles.text}>Revisa el aviso al detenerte</Text>
        </View>
        <Icon name="notifications" size={20} color={INK} />
        {/* The button is over the text instead of around it. Otherwise screen readers wouldn't
            announce the text when it appears. */}
        <Press
          accessibilityLabel={title}
          disabled={!mayAct}
          disabledOpacity={1}
          onPress={() =>
            notice
              ? readNotice(notice.notice.id, notice.requestId)
              : selectPassenger(passenger.requestId)
          }
          style={StyleSheet.absoluteFill}
        />
      </View>
    );
  }
  if (!payment) return null;
  return (
    <View {...ANNOUNCED_NEWS} style={[styles.strip, { backgroundColor: '#E7F8EF' }]}>
      <ProfileAvatar name={payment.name} uri={payment.avatarUrl} size={34} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.title}>
          Pago confirmado · {payment.name}
        </Text>
        <Text numberOfLines={1} style={styles.text}>
          {payment.method} · {payment.amount} · No cobrar efectivo
        </Text>
      </View>
      <Icon name="checkmark-circle" size={20} color="#168653" />
    </View>
  );
}

const INK = '#10243E';

const sheet = createThemedStyleSheet((c) => ({
  message: {
    ...texts.strong,
    paddingHorizontal: 14,
    paddingVertical: 9,
    color: c.text,
    backgroundColor: c.warningSoft,
  },
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 52,
    paddingHorizontal: 14,
    paddingVertical: 6,
    // The strip is just as bright in the dark theme.
    __keltoFixedColors: true,
  },
  words: { flex: 1, minWidth: 0 },
  title: { fontFamily: fonts.bold, fontSize: 14, color: INK, __keltoFixedColors: true },
  text: { fontFamily: fonts.medium, fontSize: 13, color: INK, __keltoFixedColors: true },
}));
