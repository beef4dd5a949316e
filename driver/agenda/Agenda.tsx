/*
 * Lays out the agenda that `useDriverAgenda` provides: a header with a refresh button, the error
 * message, and one list with the reservations of the chosen tab. The hook holds the data, the
 * chosen tab and the actions, and the parts below get the whole agenda object and call back into
 * it. This screen keeps no state of its own, so a tab change or a refresh comes back as a new
 * `agenda`. A user who isn't allowed to drive sees only a notice under the header.
 */
import { useLocalSearchParams } from 'expo-router';
import { FlatList, Text, View } from 'react-native';
import { SafeAreaView, useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { KeltoBackground } from '@/core/ui/KeltoBackground';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { useLargeLetters } from '@/core/ui/useLargeLetters';
import { plural } from '@/domain/plural';
import type { ScheduleTab } from '@/domain/schedule';
import { venezuelaTime } from '@/domain/venezuelaTime';
import { NothingYet } from '@/driver/kit/NothingYet';
import { PageHeader } from '@/driver/kit/PageHeader';

import { UNKNOWN } from './agendaRules';
import { Overview } from './Overview';
import { ReservationCard } from './ReservationCard';
import { UnitChoice } from './UnitChoice';
import { type DriverAgenda, useDriverAgenda } from './useDriverAgenda';

/**
 * Typed as `unknown` so that `includes` accepts a value of any type; an array of `ScheduleTab`
 * would reject it at compile time.
 */
const TABS: readonly unknown[] = ['TODAY', 'UPCOMING', 'AVAILABLE', 'HISTORY'];

/**
 * Route parameters can be missing, repeated or misspelled. "HISTORY" passes, while "history",
 * undefined or an array of strings doesn't.
 */
const isTab = (value: unknown): value is ScheduleTab => TABS.includes(value);

/** The reservations that a driver took, and those that they may take. */
export default function Agenda() {
  const { styles } = useThemed(sheet);
  const { tab } = useLocalSearchParams();
  // With null, the hook picks the opening tab itself from what the agenda contains.
  const agenda = useDriverAgenda(isTab(tab) ? tab : null);
  // The agenda isn't read for a user who isn't allowed, so the refresh button is disabled for them
  // but must not show as busy. That is why `isAllowed` is checked along with `isFirst`.
  const { isAllowed, isFirst, busy, refresh } = agenda;
  // With large letters the overview would leave little room for the rides, so it moves into the
  // list's header and scrolls away with it. Exactly one of the two places draws it.
  const isLarge = useLargeLetters();
  return (
    <SafeAreaView edges={['top', 'left', 'right']} style={styles.page}>
      <KeltoBackground />
      <PageHeader
        title="Viajes programados"
        note="Agenda del conductor"
        style={[styles.column, styles.header]}
      >
        <IconButton
          icon="refresh"
          label="Actualizar agenda"
          busy={isAllowed && isFirst}
          disabled={!isAllowed || isFirst || busy}
          onPress={refresh}
        />
      </PageHeader>
      {isAllowed ? (
        <>
          <View style={styles.column}>
            {!isLarge && <Overview agenda={agenda} />}
            <Problem agenda={agenda} />
          </View>
          <Body agenda={agenda} hasOverview={isLarge} />
        </>
      ) : (
        <NothingYet icon="lock-closed-outline" text="Necesitas aprobación como conductor." />
      )}
    </SafeAreaView>
  );
}

/** The error message. It stays above the list, since the reservation it's about may be far down. */
function Problem({ agenda: { message, refresh } }: { agenda: DriverAgenda }) {
  const { styles, colors } = useThemed(sheet);
  // "Reintentar" reads the agenda again; it doesn't repeat the action that failed. After a refused
  // acceptance, the driver has to accept again from the card.
  if (!message) return null;
  return (
    <View {...ANNOUNCED_ERROR} style={styles.message}>
      <Icon name="alert-circle-outline" size={20} color={colors.danger} />
      <Text maxFontSizeMultiplier={1.3} style={[styles.fill, styles.text]}>
        {message}
      </Text>
      <Press accessibilityRole="link" onPress={refresh} style={styles.retry}>
        <Text maxFontSizeMultiplier={1.3} style={[styles.link, { color: colors.blueText }]}>
          Reintentar
        </Text>
      </Press>
    </View>
  );
}

/**
 * As a `Record` over `ScheduleTab`, this fails to compile when a tab is added without a heading.
 * The same holds for `EMPTY`.
 */
const SECTIONS: Record<ScheduleTab, string> = {
  TODAY: 'Viajes de hoy',
  UPCOMING: 'Próximos viajes',
  AVAILABLE: 'Reservas disponibles',
  HISTORY: 'Historial de viajes',
};

function Body({ agenda, hasOverview }: { agenda: DriverAgenda; hasOverview: boolean }) {
  const { styles, colors } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  // `isFirst` and `isKnown` differ: when a later read fails, the old cards stay in `lists`, but
  // `isKnown` is false and the count becomes unknown. The spinner belongs to the first read only.
  const { tab, lists, isFirst, isKnown, next } = agenda;
  const rides = lists[tab];
  // This is an element, not a component defined here. React would take a new function on each
  // render for a different component and mount it again, which would close the overview's opened
  // detail.
  const header = (
    <View style={styles.top}>
      {hasOverview && <Overview agenda={agenda} />}
      {tab === 'AVAILABLE' && !isFirst && <UnitChoice agenda={agenda} />}
      {next && (
        <Press
          accessibilityLabel={`Próximo compromiso, ${venezuelaTime(next.scheduledAt)}`}
          onPress={agenda.showNext}
          style={styles.next}
        >
          <View style={styles.fill}>
            <Text style={styles.eyebrow}>PRÓXIMO COMPROMISO</Text>
            <Text style={styles.strong}>{venezuelaTime(next.scheduledAt)}</Text>
            <Text numberOfLines={1} style={styles.note}>
              {next.originLabel || 'Recogida'} → {next.destinationLabel || 'Destino'}
            </Text>
          </View>
          <Icon name="chevron-forward" size={18} color={colors.muted} />
        </Press>
      )}
      <View style={styles.head}>
        <Text accessibilityRole="header" style={[styles.fill, styles.section]}>
          {SECTIONS[tab]}
        </Text>
        <Text style={styles.note}>
          {isKnown ? `${rides.length} viaje${plural(rides.length)}` : UNKNOWN}
        </Text>
      </View>
      {isFirst && <Spinner color={colors.green} />}
    </View>
  );
  // The empty text waits for `isKnown`, so that a driver isn't told there are no rides while the
  // agenda is loading or couldn't be read. The safe area above leaves out the bottom edge, so the
  // list adds that inset to its own padding: an inset of 34 gives 58.
  return (
    <FlatList
      data={rides}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <ReservationCard ride={item} agenda={agenda} />}
      // In screen heights. A long history draws only what is near the visible part.
      windowSize={5}
      ListHeaderComponent={header}
      ListEmptyComponent={isKnown ? <EmptyTab agenda={agenda} /> : null}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[styles.column, styles.body, { paddingBottom: bottom + 24 }]}
    />
  );
}

const EMPTY: Record<ScheduleTab, { icon: IconName; title: string; text: string }> = {
  TODAY: {
    icon: 'today-outline',
    title: 'Sin viajes para hoy',
    text: 'Tus compromisos de hoy aparecerán aquí.',
  },
  UPCOMING: {
    icon: 'calendar-outline',
    title: 'Sin próximos compromisos',
    text: 'Acepta una oferta para organizar tu agenda.',
  },
  AVAILABLE: {
    icon: 'car-outline',
    title: 'Sin reservas disponibles',
    text: 'Las solicitudes compatibles aparecerán aquí.',
  },
  HISTORY: {
    icon: 'time-outline',
    title: 'Sin viajes en el historial',
    text: 'Consulta aquí los viajes finalizados o cancelados.',
  },
};

/**
 * Each empty tab offers the step that can fill it: today and upcoming lead to the offers, and the
 * offers can be read again. The history has no button, since rides get there only by ending.
 */
function EmptyTab({ agenda: { tab, busy, selectTab, refresh } }: { agenda: DriverAgenda }) {
  return (
    <>
      <NothingYet {...EMPTY[tab]} />
      {(tab === 'TODAY' || tab === 'UPCOMING') && (
        <Button
          kind="quiet"
          icon="car-outline"
          label="Ver reservas disponibles"
          disabled={busy}
          onPress={() => selectTab('AVAILABLE')}
        />
      )}
      {tab === 'AVAILABLE' && (
        <Button
          kind="quiet"
          icon="refresh"
          label="Actualizar ofertas"
          disabled={busy}
          onPress={refresh}
        />
      )}
    </>
  );
}

/**
 * `column` is used for the header, the fixed part and the list's content, so their edges line up,
 * and on wide screens all stop at 760. In `next`, the left border has to come after `bordered(c)`,
 * because later keys replace earlier ones.
 */
const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.bg },
  column: { alignSelf: 'center', width: '100%', maxWidth: 760, paddingHorizontal: 14 },
  fill: { flex: 1, minWidth: 0 },
  header: { paddingVertical: 8, paddingBottom: 8 },
  body: { gap: 10, paddingTop: 10 },
  top: { gap: 10 },
  message: {
    marginTop: 8,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: 13,
    backgroundColor: c.dangerSoft,
  },
  retry: { justifyContent: 'center', minHeight: 44 },
  link: texts.label,
  text: { ...texts.body, color: c.text },
  next: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderLeftWidth: 4,
    borderRadius: 13,
    borderLeftColor: c.green,
  },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  strong: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 12, marginTop: 4 },
  section: { ...texts.section, color: c.text },
}));
