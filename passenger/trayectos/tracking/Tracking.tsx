import { useRouter } from 'expo-router';
import { memo, useCallback, useRef } from 'react';
import { type FlatList, type LayoutChangeEvent, Text, View } from 'react-native';
import { useStore } from 'zustand';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { AppHeader } from '@/passenger/kit/AppHeader';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { RowList } from '@/passenger/kit/RowList';
import { Screen } from '@/passenger/kit/Screen';
import { SectionTitle } from '@/passenger/kit/SectionTitle';
import { useUnreadNotifications } from '@/passenger/kit/useUnreadNotifications';
import { tellWhatIsMissing } from '@/passenger/maps/missingLocation';

import { HomeAlertCard } from '../HomeAlertCard';
import { withArrival } from './arrival';
import { LiveUnitCard } from './LiveUnitCard';
import { RoutesModeSwitch } from './RoutesModeSwitch';
import { SelectedUnitPanel } from './SelectedUnitPanel';
import type { ShownUnit } from './shownUnits';
import type { TrackingChannel } from './trackingChannel';
import { TrackingEmpty } from './TrackingEmpty';
import { TrackingFilters } from './TrackingFilters';
import { TrackingMapCard } from './TrackingMapCard';
import { formatUpdatedAt } from './trackingRules';
import { unitSignal } from './unitLabels';
import { useLatestUnit } from './useRouteTracking';
import { useScreenClock } from './useScreenClock';
import { type TrackingPage, useTracking } from './useTracking';

/** The height of the title above the list, which stays in sight with the vehicles found. */
const TITLE_HEIGHT = 40;

/** The vehicles in service, on a map and in a list. */
export function Tracking() {
  const page = useTracking();
  const { answer, channel, listed, place, selected, select } = page;
  const list = useRef<FlatList<ShownUnit>>(null);
  const mapTop = useRef(0);
  const headHeight = useRef(0);
  const choose = useCallback(
    (id: string) => {
      select(id);
      // Scroll to the map. The vehicle's panel opens beneath it, which may be far above this row.
      list.current?.scrollToOffset({ offset: mapTop.current, animated: true });
    },
    [select],
  );
  const renderRow = useCallback(
    (unit: ShownUnit) => (
      <ListedUnit
        unit={unit}
        channel={channel.channel}
        place={place}
        selected={unit.id === selected?.id}
        onSelect={choose}
      />
    ),
    [channel.channel, place, selected?.id, choose],
  );

  // Until the first answer, the channel's vehicles are shown only on the map.
  const isLoading = answer.isPending;
  const rows = answer.data ? listed : [];
  return (
    <Screen scroll={false} fill flushBottom avoidsKeyboard>
      <RowList
        ref={list}
        query={page.all}
        rows={rows}
        renderRow={renderRow}
        header={
          <Head
            page={page}
            onLayout={({ nativeEvent }) => {
              headHeight.current = nativeEvent.layout.height;
            }}
            onMapLayout={({ nativeEvent }) => {
              mapTop.current = nativeEvent.layout.y;
            }}
            // The vehicles found are far below the field.
            onSearch={() =>
              list.current?.scrollToOffset({ offset: headHeight.current - TITLE_HEIGHT })
            }
          />
        }
        empty={
          isLoading ? (
            <LoadingState label="Conectando con las unidades…" />
          ) : answer.isError && (!answer.data || page.units.length === 0) ? (
            <ErrorState message={answer.error.message} onRetry={() => void answer.refetch()} />
          ) : (
            <TrackingEmpty filtered={page.isFiltered} onReset={page.reset} />
          )
        }
      />
    </Screen>
  );
}

interface HeadProps {
  page: TrackingPage;
  onLayout: (event: LayoutChangeEvent) => void;
  onMapLayout: (event: LayoutChangeEvent) => void;
  /** Called when the passenger presses the keyboard's search key. */
  onSearch: () => void;
}

function Head({ page, onLayout, onMapLayout, onSearch }: HeadProps) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const { unreadCount } = useUnreadNotifications();
  const { chosen, location, listed, selected, answer, channel, notices } = page;
  const subtitle = chosen
    ? `${chosen.code} · ${chosen.name}`
    : location?.status === 'ready'
      ? location.label
      : 'Seguimiento en tiempo real';
  return (
    <View onLayout={onLayout} style={styles.head}>
      <View>
        <OfflineBar />
        <AppHeader
          compact
          eyebrow="RUTAS · EN VIVO"
          title="Unidades en movimiento"
          subtitle={subtitle}
          unreadCount={unreadCount}
          onNotifications={() => router.push('/passenger/(tabs)/profile/notifications')}
          onLocate={() => void page.locate().then(tellWhatIsMissing)}
        />
        <RoutesModeSwitch
          active="live"
          onChange={(mode) => mode === 'explore' && router.replace('/passenger/(tabs)/routes')}
        />
      </View>
      <TrackingFilters page={page} onSearch={onSearch} />
      <View onLayout={onMapLayout}>
        <TrackingMapCard page={page} />
      </View>
      {selected && <Selected unit={selected} page={page} />}
      <ConnectionNotice state={channel.connectionState} />
      <Summary listed={listed} alertCount={page.alerts.unitIds.length} />
      <UpdatedAt
        channel={channel.channel}
        answeredAt={answer.data?.updatedAt}
        isAsking={answer.isFetching}
      />
      {notices.length > 0 && (
        <View style={styles.notices}>
          <SectionTitle title="Avisos del trayecto" />
          {notices.map((notice) => (
            <HomeAlertCard key={notice.id} item={notice} />
          ))}
        </View>
      )}
      <SectionTitle
        title={chosen ? `Unidades de ${chosen.code}` : 'Unidades en movimiento'}
        action={`${listed.length} visibles`}
      />
    </View>
  );
}

interface ListedProps {
  unit: ShownUnit;
  channel: TrackingChannel;
  place: TrackingPage['place'];
  selected: boolean;
  onSelect: (id: string) => void;
}

const ListedUnit = memo(function ListedUnit(props: ListedProps) {
  const { unit, channel, place, selected, onSelect } = props;
  const latest = useArriving(channel, unit, place);
  return <LiveUnitCard unit={latest} selected={selected} onPress={() => onSelect(unit.id)} />;
});

/** The vehicle with the channel's latest report, and its arrival worked out from that position. */
const useArriving = (channel: TrackingChannel, unit: ShownUnit, place: TrackingPage['place']) =>
  withArrival(useLatestUnit(channel, unit), place, useScreenClock());

function Selected({ unit, page }: { unit: ShownUnit; page: TrackingPage }) {
  const { styles } = useThemed(sheet);
  const latest = useArriving(page.channel.channel, unit, page.place);
  const { alerts, favorites, location } = page;
  const { toggle } = favorites;
  const active = unit.isFavorite === true;
  const problems = [alerts.error, toggle.error?.message].filter(Boolean);
  return (
    <>
      <SelectedUnitPanel
        unit={latest}
        onClose={() => page.select('')}
        alertActive={page.hasAlert}
        alertPending={alerts.busy}
        canCreateAlert={Boolean(location?.coords)}
        onToggleAlert={() => void page.toggleAlert()}
        favoriteActive={active}
        favoritePending={toggle.isPending && toggle.variables.unitId === unit.id}
        onToggleFavorite={() => toggle.mutate({ unitId: unit.id, active })}
      />
      {problems.map((problem) => (
        <Text key={problem} {...ANNOUNCED_ERROR} style={styles.problem}>
          {problem}
        </Text>
      ))}
    </>
  );
}

function ConnectionNotice({ state }: { state: TrackingPage['channel']['connectionState'] }) {
  const { styles, colors } = useThemed(sheet);
  if (state === 'LIVE') return null;
  const isReconnecting = state === 'RECONNECTING';
  return (
    <View {...ANNOUNCED_NEWS} style={styles.connection}>
      <Icon
        name={isReconnecting ? 'sync' : 'cloud-offline-outline'}
        size={17}
        color={colors.warning}
      />
      <Text style={styles.connectionText}>
        {isReconnecting
          ? 'Reconectando el tiempo real; mantenemos el respaldo automático.'
          : 'Usando respaldo automático mientras se conecta el tiempo real.'}
      </Text>
    </View>
  );
}

function Summary({ listed, alertCount }: { listed: ShownUnit[]; alertCount: number }) {
  const { styles, colors } = useThemed(sheet);
  const now = useScreenClock();
  const signals = listed.map((unit) => unitSignal(unit, now));
  const count = (signal: string) => signals.filter((each) => each === signal).length;
  return (
    <View style={styles.summary}>
      <SummaryItem icon="bus-outline" value={listed.length} label="unidades" />
      <SummaryItem icon="radio" value={count('LIVE')} label="en vivo" color={colors.green} />
      <SummaryItem
        icon="notifications-outline"
        value={alertCount}
        label="alertas"
        color={colors.tealDark}
      />
      {count('STALE') > 0 && (
        <SummaryItem
          icon="cellular-outline"
          value={count('STALE')}
          label="señal débil"
          color={colors.warning}
        />
      )}
    </View>
  );
}

interface SummaryProps {
  icon: IconName;
  value: number;
  label: string;
  color?: string;
}

function SummaryItem({ icon, value, label, color }: SummaryProps) {
  const { styles, colors } = useThemed(sheet);
  const ink = color ?? colors.navy;
  return (
    <View style={styles.item}>
      <Icon name={icon} size={17} color={ink} />
      <Text style={[styles.value, { color: ink }]}>{value}</Text>
      <Text numberOfLines={1} style={styles.itemLabel}>
        {label}
      </Text>
    </View>
  );
}

interface UpdatedProps {
  channel: TrackingChannel;
  answeredAt?: string;
  isAsking: boolean;
}

function UpdatedAt({ channel, answeredAt, isAsking }: UpdatedProps) {
  const { styles } = useThemed(sheet);
  const text = useStore(channel.store, ({ updatedAt }) => formatUpdatedAt(updatedAt ?? answeredAt));
  return <Text style={styles.updated}>{isAsking ? 'Actualizando…' : text}</Text>;
}

const sheet = createThemedStyleSheet((c) => ({
  head: { gap: 12 },
  notices: { gap: 9 },
  problem: { ...texts.body, color: c.danger },
  connection: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    padding: 11,
    borderRadius: radius.md,
    backgroundColor: c.warningSoft,
  },
  connectionText: { flex: 1, ...texts.note, lineHeight: 17, color: c.text },
  summary: {
    ...bordered(c),
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    gap: 8,
    padding: 12,
    borderRadius: radius.lg,
  },
  item: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  value: { fontFamily: fonts.black, fontSize: 15 },
  itemLabel: { ...texts.note, color: c.muted },
  updated: { ...texts.note, textAlign: 'center', marginBottom: -12, color: c.muted },
}));
