import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { serviceNow } from '@/core/api/serviceTime';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { DriverReservation } from '@/domain/reservations';
import { scheduleTab } from '@/domain/schedule';
import { scheduleDay, venezuelaTime } from '@/domain/venezuelaTime';
import { useDriverReservations } from '@/driver/agenda/useDriverReservations';

import { type CreditNotice, nextHomeReservation } from './homeNotices';

interface Props {
  credit: CreditNotice | null;
  reservation: DriverReservation | null;
  onCredit: () => void;
}

/** Shows at most two rows, money first. */
export default function DriverHomeNotices({ credit, reservation, onCredit }: Props) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  if (!credit && !reservation) return null;
  return (
    <View>
      {credit && (
        <Press
          accessibilityLabel={`${credit.title}. ${credit.detail}. ${credit.action}`}
          pressedOpacity={0.7}
          onPress={onCredit}
          style={styles.row}
        >
          <Icon
            name={credit.blocked ? 'alert-circle-outline' : 'warning-outline'}
            size={21}
            color={credit.blocked ? colors.danger : colors.warning}
          />
          <View style={styles.words}>
            <Text style={styles.title}>{credit.title}</Text>
            <Text style={styles.detail}>{credit.detail}</Text>
          </View>
          <Text style={styles.action}>{credit.action}</Text>
          <Icon name="chevron-forward" size={16} color={colors.muted} />
        </Press>
      )}
      {reservation && (
        <Press
          accessibilityLabel={`Próxima reserva ${venezuelaTime(reservation.scheduledAt)}. Abrir agenda`}
          pressedOpacity={0.7}
          onPress={() => {
            const tab = scheduleTab(reservation, true, scheduleDay(serviceNow()));
            router.push({ pathname: '/agenda', params: { tab } });
          }}
          style={styles.row}
        >
          <Icon name="calendar-outline" size={21} color={colors.blueText} />
          <View style={styles.words}>
            <Text style={styles.title}>Próxima reserva</Text>
            <Text numberOfLines={1} style={styles.detail}>
              {venezuelaTime(reservation.scheduledAt)}
            </Text>
          </View>
          <Icon name="chevron-forward" size={16} color={colors.muted} />
        </Press>
      )}
      {/* The rows appear late, where the button that says what is missing has just been. */}
      <FirstMoment of={`${credit !== null} ${reservation?.id}`} />
    </View>
  );
}

/** The driver's next reservation, if it starts within the next hour. */
export function useHomeReservation(enabled: boolean, accountId: string): DriverReservation | null {
  const { data, isError } = useDriverReservations({
    enabled,
    accountId,
    everyMs: 60_000,
  });
  return enabled && data && !isError ? nextHomeReservation(data) : null;
}

const sheet = createThemedStyleSheet((c) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    paddingVertical: 5,
    borderBottomWidth: 1,
    borderBottomColor: c.line,
  },
  words: { flex: 1, minWidth: 0 },
  title: { ...texts.label, color: c.text },
  detail: { ...texts.note, color: c.muted },
  action: { ...texts.label, color: c.blue },
}));
