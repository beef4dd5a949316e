import { StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';

import { canAct, hasStopChange, isOwned, isPanelOpen, messageShown, topNotice } from '../figures';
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

/** Shows a passenger who wants to get off, or who has paid. */
export function AlertStrip() {
  const { styles } = useThemed(sheet);
  const { readNotice } = useActions();
  const isOwn = useDay(isOwned);
  const notice = useDay(topNotice);
  const payment = useDay(({ paymentAlerts }) => paymentAlerts[0]);
  const mayAct = useDay(canAct);
  if (!isOwn) return null;
  if (notice) {
    const name = notice.passengerName || 'Pasajero';
    return (
      <View {...ANNOUNCED_NEWS} style={[styles.strip, { backgroundColor: '#FFF2CE' }]}>
        <ProfileAvatar name={name} uri={notice.passengerAvatarUrl} size={34} />
        <View style={styles.words}>
          <Text numberOfLines={1} style={styles.title}>
            Parada solicitada · {name}
          </Text>
          <Text style={styles.text}>Revisa el aviso al detenerte</Text>
        </View>
        <Icon name="notifications" size={20} color={INK} />
        {/* The button is over the text instead of around it. Otherwise screen readers wouldn't
            announce the text when it appears. */}
        <Press
          accessibilityLabel={`Parada solicitada · ${name}`}
          disabled={!mayAct}
          disabledOpacity={1}
          onPress={() => readNotice(notice.notice.id, notice.requestId)}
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
