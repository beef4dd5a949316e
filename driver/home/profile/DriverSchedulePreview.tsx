/*
 * Shows a card with the number of promised rides, the next accepted one if there is any, and the
 * rides on offer. The reservations and the service's date go through agendaOf, which splits them
 * into lists; the texts are then made from those. Each row opens the agenda, two of them on a
 * particular tab. After an error the lists are emptied, so old numbers don't pass for current
 * ones.
 */
import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { driverHomeAllowed } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useServiceClock } from '@/core/tools/useServiceClock';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { DriverReservation } from '@/domain/reservations';
import type { ScheduleTab } from '@/domain/schedule';
import { scheduleDay, venezuelaTime } from '@/domain/venezuelaTime';
import { listsOf } from '@/driver/agenda/agendaRules';
import { useDriverReservations } from '@/driver/agenda/useDriverReservations';

/**
 * The reservations and the clock share this interval of 30 seconds, so the date keeps pace with
 * the rides it sorts.
 */
const EVERY_MS = 30_000;

/** The driver's agenda in three rows. */
export default function DriverSchedulePreview() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const { user } = useAuth();
  const isDriver = driverHomeAllowed(user);
  // Called for every account, since hooks can't be skipped; enabled is what keeps it from asking
  // for accounts that aren't allowed on the driver's home.
  const { data, isError } = useDriverReservations({
    enabled: isDriver,
    accountId: user?.id ?? '',
    everyMs: EVERY_MS,
  });
  // The day follows the service's clock. With the phone's own, a wrong date would move rides
  // between today and upcoming.
  const today = scheduleDay(useServiceClock(EVERY_MS));
  // This must stay below the hooks, because React needs the same hooks in the same order on each
  // render.
  if (!isDriver) return null;

  const { dueToday, upcoming, offers, next } = agendaOf(isError ? [] : (data ?? []), today);
  // An empty agenda counts as loaded and shows zeros; one that hasn't been answered yet doesn't.
  const isLoaded = data !== undefined && !isError;
  // Without a tab no parameter is sent, and the choice of the tab is left to the agenda.
  const open = (tab?: ScheduleTab) =>
    router.push(tab ? { pathname: '/agenda', params: { tab } } : '/agenda');
  // The error is tested first, so it also wins when an earlier answer is still at hand.
  const count = isError
    ? 'Agenda no disponible · abrir para reintentar'
    : isLoaded
      ? `${dueToday.length} hoy · ${upcoming.length} próximos`
      : 'Consultando agenda…';
  const way = next && `${next.originLabel || 'Recogida'} → ${next.destinationLabel || 'Destino'}`;
  // Only 1 takes the singular, so none gives '0 reservas disponibles'. The text stays empty until
  // the agenda is loaded, and the row then falls back to its general wording.
  const free = isLoaded
    ? `${offers.length} ${offers.length === 1 ? 'reserva disponible' : 'reservas disponibles'}`
    : '';
  return (
    <Card style={styles.card}>
      <Press
        accessibilityLabel="Abrir viajes programados"
        accessibilityValue={{ text: count }}
        pressedOpacity={0.72}
        onPress={() => open()}
        style={styles.row}
      >
        <Icon name="calendar-outline" size={22} color={colors.blueText} />
        <View style={styles.words}>
          <Text style={styles.title}>Viajes programados</Text>
          <Text style={styles.note}>{count}</Text>
        </View>
        <Icon name="chevron-forward" size={17} color={colors.muted} />
      </Press>
      {next && (
        <Press
          accessibilityLabel="Ver próximo compromiso"
          accessibilityValue={{ text: `${venezuelaTime(next.scheduledAt)}, ${way}` }}
          pressedOpacity={0.72}
          onPress={() => open(dueToday.includes(next) ? 'TODAY' : 'UPCOMING')}
          style={[styles.row, styles.parted]}
        >
          <View style={styles.mark} />
          <View style={styles.words}>
            <Text style={styles.strong}>Próximo · {venezuelaTime(next.scheduledAt)}</Text>
            <Text numberOfLines={1} style={styles.note}>
              {way}
            </Text>
          </View>
        </Press>
      )}
      <Press
        accessibilityLabel="Ver reservas disponibles"
        accessibilityValue={{ text: free }}
        pressedOpacity={0.72}
        onPress={() => open('AVAILABLE')}
        style={[styles.row, styles.parted]}
      >
        <Icon name="car-outline" size={20} color={colors.muted} />
        <Text style={[styles.words, styles.strong]}>{free || 'Ver reservas disponibles'}</Text>
        <Icon name="arrow-forward" size={17} color={colors.muted} />
      </Press>
    </Card>
  );
}

function agendaOf(rides: DriverReservation[], today: string) {
  const { TODAY: dueToday, UPCOMING: upcoming, AVAILABLE: offers } = listsOf(rides, today);
  // Today's rides are searched first, so an upcoming one is chosen only if none of today's is
  // accepted. Rides with another status still count in the totals. The result is the same object
  // as in its list, which lets the row find its tab with dueToday.includes(next).
  const next = [...dueToday, ...upcoming].find(({ status }) => status === 'ACCEPTED');
  return { dueToday, upcoming, offers, next };
}

/**
 * The zero minWidth lets the words shrink, so a long route is cut to one line and doesn't widen
 * the row. The mark takes 9 + 2 * 6 = 21 points, about the width of the calendar icon, so the
 * words of both rows nearly line up.
 */
const sheet = createThemedStyleSheet((c) => ({
  card: { paddingVertical: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56, paddingVertical: 8 },
  parted: { borderTopWidth: 1, borderTopColor: c.line },
  words: { flex: 1, minWidth: 0 },
  title: { ...texts.section, color: c.text },
  strong: { ...texts.label, color: c.text },
  note: { ...texts.note, color: c.muted },
  mark: { width: 9, height: 9, marginHorizontal: 6, borderRadius: 5, backgroundColor: c.green },
}));
