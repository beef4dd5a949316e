import { useRouter } from 'expo-router';
import { type ReactNode, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { type ScheduleTab, visibleSchedules } from '@/domain/schedule';
import { scheduleDay } from '@/domain/venezuelaTime';
import { Choices } from '@/passenger/kit/Choices';
import { RowList } from '@/passenger/kit/RowList';
import { SectionTitle } from '@/passenger/kit/SectionTitle';

import { centsText } from './records';
import { ReservationCard } from './ReservationCard';
import type { ScheduledRides } from './useScheduledRides';

const TABS = [
  { key: 'TODAY', label: 'Hoy', empty: 'para hoy' },
  { key: 'UPCOMING', label: 'Próximos', empty: 'próximos' },
  { key: 'HISTORY', label: 'Historial', empty: 'en el historial' },
] as const;

export function Agenda({ rides, children }: { rides: ScheduledRides; children: ReactNode }) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const [openCard, setOpenCard] = useState('');
  const { wizard, tab, isFirst, listError, balance, now } = rides;
  const listOf = (key: ScheduleTab) => visibleSchedules(rides.rides, key, false, scheduleDay(now));
  // Without an answer so far, there may be reservations, so don't count them as none.
  const isUnknown = rides.rides.length === 0 && (isFirst || listError !== '');
  const countOf = (key: ScheduleTab) => (isUnknown ? undefined : listOf(key).length);

  const header = (
    <View style={styles.head}>
      {children}
      <View style={styles.brand}>
        <KeltoBrandMark size={34} color="#B6F000" />
        <View style={styles.fill}>
          <Text style={styles.slogan}>Viaja a tu hora</Text>
          <Text style={styles.faint}>Solo saldo KELTO · sin cobro al reservar</Text>
        </View>
      </View>
      <Button
        large
        icon="calendar-outline"
        label="Programar un viaje"
        disabled={rides.busy || !wizard.isOpen}
        onPress={wizard.start}
      />
      <Press
        accessibilityRole="link"
        onPress={() => router.navigate('/passenger/(tabs)/wallet')}
        style={styles.balance}
      >
        <Icon name="wallet-outline" size={19} color={colors.tealDark} />
        <View style={styles.wallet}>
          <Text style={styles.label}>Saldo disponible</Text>
          <Text style={styles.amount}>{balance === null ? '—' : centsText(balance)}</Text>
        </View>
        <Icon name="chevron-forward" size={17} color={colors.muted} />
      </Press>
      {!wizard.isOpen && !isFirst && (
        <Text style={styles.note}>
          {wizard.areRulesRead
            ? 'Nuevas reservas no habilitadas.'
            : 'Actualiza la configuración para reservar.'}
        </Text>
      )}
      <SectionTitle title="Mis reservas" action="Actualizar" onAction={rides.refresh} />
      <Choices
        areTabs
        items={TABS.map(({ key, label }) => ({ key, label, count: countOf(key) }))}
        value={tab}
        onChange={rides.selectTab}
      />
    </View>
  );

  const empty = TABS.find(({ key }) => key === tab)?.empty;
  return (
    <RowList
      // Never show the refresh indicator: it would also appear whenever the list updates by itself.
      query={{ isRefetching: false, refetch: rides.refresh }}
      rows={listOf(tab)}
      header={header}
      empty={
        <View style={styles.empty}>
          {isFirst && <Spinner color={colors.teal} />}
          {!isFirst && !listError && (
            <>
              <Icon name="calendar-clear-outline" size={28} color={colors.muted} />
              <Text style={styles.strong}>No hay viajes {empty}</Text>
              <Text style={styles.note}>Tus reservas aparecerán aquí.</Text>
            </>
          )}
        </View>
      }
      renderRow={(ride) => (
        <ReservationCard
          ride={ride}
          rides={rides}
          isOpen={ride.id === openCard}
          onToggle={() => setOpenCard(ride.id === openCard ? '' : ride.id)}
        />
      )}
    />
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1, minWidth: 0 },
  head: { gap: 9 },
  brand: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 13,
    padding: 14,
    borderRadius: 16,
    backgroundColor: c.brandNavy,
  },
  slogan: { fontFamily: fonts.black, fontSize: 18, color: c.white },
  faint: { ...texts.note, color: '#C4D3E6', __keltoFixedColors: true },
  note: { ...texts.note, textAlign: 'center', color: c.muted },
  balance: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    paddingHorizontal: 13,
    borderRadius: 13,
  },
  wallet: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 10,
  },
  label: { ...texts.label, color: c.text },
  amount: { fontFamily: fonts.black, fontSize: 16, color: c.text },
  empty: { alignItems: 'center', gap: 5, padding: 24 },
  strong: { ...texts.strong, textAlign: 'center', color: c.text },
}));
