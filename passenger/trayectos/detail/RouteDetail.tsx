/*
 * Shows one route in three stages: loading, failed without data, or loaded. One hook supplies the
 * route, its vehicles, the tracking channel and the favourite actions, and the loaded page hands
 * them down to the map, the figures and the lists. The list of vehicles is rendered here, but each
 * card follows the channel for its own changes. Opening a vehicle, from the map or from its card,
 * leads to the same tracking screen.
 */
import { useRouter } from 'expo-router';
import { lazy, type ReactNode, Suspense, useMemo } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { identifiedRows } from '@/core/tools/rows';
import { useWayBack } from '@/core/tools/useWayBack';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { ProfileEmpty } from '@/core/ui/ProfileEmpty';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { routeColor } from '@/passenger/kit/routeColors';
import { Screen } from '@/passenger/kit/Screen';
import { SectionTitle } from '@/passenger/kit/SectionTitle';
import { StatusChip } from '@/passenger/kit/StatusChip';
import { UnitCard } from '@/passenger/kit/UnitCard';
import { pathDistanceKm } from '@/passenger/maps/routePolylines';

import { HomeAlertCard } from '../HomeAlertCard';
import { routeLine } from '../routeLine';
import type { ShownUnit } from '../tracking/shownUnits';
import type { TrackingChannel } from '../tracking/trackingChannel';
import { lastSeen } from '../tracking/unitLabels';
import { useLatestUnit } from '../tracking/useRouteTracking';
import { useScreenClock } from '../tracking/useScreenClock';
import { RouteFigures } from './RouteFigures';
import { StopList } from './StopList';
import { type RouteAnswer, type RoutePage, useRouteDetail } from './useRouteDetail';

/**
 * The map's code is loaded when the map is first rendered. The `Suspense` around it sits inside
 * the map's box, so the rest of the page shows meanwhile.
 */
const RouteMap = lazy(() => import('./RouteMap'));

/** One trayecto: its line, its boarding zones and the vehicles on it now. */
export function RouteDetail() {
  const page = useRouteDetail();
  const { query, route } = page;
  // Pending means that there is no answer yet, so a later refresh doesn't bring the loading page
  // back.
  if (query.isPending) {
    return (
      <Screen>
        <OfflineBar />
        <TopRow />
        <LoadingState label="Preparando el recorrido…" />
      </Screen>
    );
  }
  // Tested by the missing route, not by `query.error`: a refresh that fails while a route is at
  // hand must leave it on the screen.
  if (!route) {
    return (
      <Screen>
        <OfflineBar />
        <TopRow />
        <ErrorState message={query.error?.message} onRetry={() => void query.refetch()} />
      </Screen>
    );
  }
  // A separate component, so that its hooks run only with a route that exists, and the early
  // returns above can't change their order.
  return <LoadedRoute page={page} route={route} />;
}

function LoadedRoute({ page, route }: { page: RoutePage; route: RouteAnswer }) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  // `tracking.channel` goes to the map and to each card, while `tracking.connected` only switches
  // the live labels. The vehicles stay listed when the connection drops.
  const { units, tracking, favorites, isFavorite, favoriteChange } = page;
  // One mutation serves all the cards, so it has one pending state and one error.
  // `toggle.variables` tells which vehicle the change is for, so only that card is shown as
  // pending. The error appears once, below the list.
  const { toggle } = favorites;
  const color = routeColor(route.color);
  const { polyline, directions } = route;
  // Every refresh brings a new `route`, mostly because vehicles have moved. Its line and stops stay
  // the same, so depend on these alone.
  const line = useMemo(
    () => routeLine({ polyline, stops: route.stops, directions }),
    [polyline, route.stops, directions],
  );
  const stops = identifiedRows<RouteAnswer['stops'][number]>(route.stops);
  // `alerts` may be missing from the answer. The page reads `notices.length` without a check, so
  // this has to be an array even then.
  const notices = identifiedRows<NonNullable<RouteAnswer['alerts']>[number]>(route.alerts);
  // Shared by the map and the cards. It sends the route's id along with the vehicle's. The id
  // comes from the loaded answer, because the link that opened this page may have held a code
  // instead.
  const openUnit = (unitId: string) =>
    router.push({
      pathname: '/passenger/(tabs)/tracking',
      params: { unitId, routeId: route.id },
    });

  // The pull indicator follows any refetch of the query, also one that no pull began.
  return (
    <Screen refreshing={page.query.isRefetching} onRefresh={page.refresh}>
      <OfflineBar />
      <TopRow
        code={route.code}
        name={route.name}
        actions={
          <>
            <IconButton
              icon="share-social-outline"
              label="Compartir ruta"
              onPress={() => void page.share()}
            />
            <IconButton
              icon={isFavorite ? 'heart' : 'heart-outline'}
              label={isFavorite ? 'Quitar de favoritos' : 'Guardar en favoritos'}
              color={isFavorite ? colors.danger : undefined}
              disabled={favoriteChange.busy}
              onPress={() => void page.toggleFavorite()}
            />
          </>
        }
      />

      <View style={styles.map}>
        <Suspense fallback={<Spinner color={colors.tealDark} style={styles.fill} />}>
          <RouteMap
            stops={stops}
            line={line}
            color={color}
            units={units}
            channel={tracking.channel}
            onOpenUnit={openUnit}
          />
        </Suspense>
        <View pointerEvents="none" style={styles.status}>
          <LiveChip isLive={tracking.connected} count={units.length} />
        </View>
        {line.length === 0 && (
          <Text style={styles.noLine}>
            El recorrido de esta ruta estará disponible próximamente.
          </Text>
        )}
      </View>

      <View style={styles.trip}>
        <TripEnd label="ORIGEN" place={route.origin} />
        <View style={[styles.arrow, { backgroundColor: color }]}>
          <Icon name="arrow-down" size={16} color={colors.white} />
        </View>
        <TripEnd label="DESTINO" place={route.destination} />
      </View>

      <RouteFigures
        route={route}
        stops={stops}
        unitCount={units.length}
        lineKm={pathDistanceKm(line)}
      />

      <View style={styles.actions}>
        <Button
          large
          icon="navigate"
          label="Seguir esta ruta"
          onPress={() =>
            router.push({
              pathname: '/passenger/(tabs)/routes',
              params: { view: 'live', routeId: route.id },
            })
          }
          style={styles.action}
        />
        <Button
          large
          kind="quiet"
          icon="share-social-outline"
          label="Compartir"
          onPress={() => void page.share()}
          style={styles.action}
        />
      </View>
      <Problem text={favoriteChange.error} />

      {notices.length > 0 && (
        <View style={styles.rows}>
          <SectionTitle title="Avisos de esta ruta" />
          {notices.map((notice) => (
            <HomeAlertCard key={notice.id} item={notice} />
          ))}
        </View>
      )}

      <SectionTitle title="Sectores y zonas de abordaje" action={`${stops.length} zonas`} />
      {stops.length > 0 ? (
        <StopList stops={stops} color={color} />
      ) : (
        <ProfileEmpty
          artwork="stops"
          title="Zonas próximamente"
          text="Esta ruta todavía no tiene sectores o zonas de abordaje publicadas."
        />
      )}

      <SectionTitle
        title="Unidades en circulación"
        action={tracking.connected ? 'En vivo' : undefined}
      />
      {units.length > 0 ? (
        units.map((unit) => (
          <DrivingUnit
            key={unit.id}
            unit={unit}
            channel={tracking.channel}
            favoritePending={toggle.isPending && toggle.variables.unitId === unit.id}
            onFavorite={() => toggle.mutate({ unitId: unit.id, active: unit.isFavorite === true })}
            onPress={() => openUnit(unit.id)}
          />
        ))
      ) : (
        <ProfileEmpty
          artwork="units"
          title="Sin unidades activas"
          text="El recorrido está disponible, pero ninguna unidad transmite ubicación ahora."
        />
      )}
      <Problem text={toggle.error?.message} />
    </Screen>
  );
}

/**
 * `favoritePending`, `onFavorite` and `onPress` are spread onto `UnitCard` unchanged, so their
 * names must match its props.
 */
interface DrivingProps {
  unit: ShownUnit;
  channel: TrackingChannel;
  favoritePending: boolean;
  onFavorite: () => void;
  onPress: () => void;
}

/**
 * This page doesn't ask for the passenger's position. So it shows when a vehicle was last seen, not
 * when it arrives.
 */
function DrivingUnit({ unit, channel, ...actions }: DrivingProps) {
  // The moving data comes from `latest`, but the favourite is read from `unit`. The parent derives
  // the toggle's `active` from that same `unit`, so the mark on the card and the change a tap asks
  // for agree.
  const latest = useLatestUnit(channel, unit);
  // Passed to `lastSeen` as the present moment, so the label can age even when the vehicle sends
  // nothing new.
  const now = useScreenClock();
  return (
    <UnitCard
      {...actions}
      unit={{ ...latest, etaLabel: lastSeen(latest.lastSeenAt, now) }}
      favorite={unit.isFavorite}
    />
  );
}

/**
 * All optional: while loading or after a failed load there is no route to name, and the row holds
 * just the back button.
 */
interface TopProps {
  code?: string;
  name?: string;
  actions?: ReactNode;
}

function TopRow({ code, name, actions }: TopProps) {
  const { styles } = useThemed(sheet);
  // The row is drawn in all three stages, so there is a way back even when the route never loads.
  const goBack = useWayBack('/passenger/(tabs)');
  return (
    <View style={styles.top}>
      <IconButton icon="arrow-back" label="Volver" onPress={goBack} />
      <View style={styles.names}>
        {!!code && <Text style={styles.eyebrow}>{`TRAYECTO ${code}`}</Text>}
        {!!name && (
          <Text
            accessibilityRole="header"
            numberOfLines={2}
            maxFontSizeMultiplier={1.2}
            style={styles.name}
          >
            {name}
          </Text>
        )}
      </View>
      {actions}
    </View>
  );
}

/**
 * A live connection hides the number. Without one, 0 gives a warning chip with "0 unidades
 * activas", 1 a teal "1 unidad activa", and 3 a teal "3 unidades activas".
 */
function LiveChip({ isLive, count }: { isLive: boolean; count: number }) {
  if (isLive) return <StatusChip tone="green" label="Actualización en vivo" />;
  const noun = count === 1 ? 'unidad activa' : 'unidades activas';
  return <StatusChip tone={count > 0 ? 'teal' : 'warning'} label={`${count} ${noun}`} />;
}

/**
 * A place that is missing or empty reads "Por definir", so neither end of the trip is left blank.
 */
function TripEnd({ label, place }: { label: string; place?: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View>
      <Text style={styles.eyebrow}>{label}</Text>
      <Text style={styles.place}>{place || 'Por definir'}</Text>
    </View>
  );
}

/**
 * Draws nothing without a text, so callers can place it unconditionally. The page uses it twice:
 * for the route's favourite and for those of the vehicles.
 */
function Problem({ text }: { text?: string }) {
  const { styles } = useThemed(sheet);
  // After the hook, since the text comes and goes between renders.
  if (!text) return null;
  return (
    <Text {...ANNOUNCED_ERROR} style={styles.problem}>
      {text}
    </Text>
  );
}

/**
 * `status` and `noLine` are positioned absolutely, so they lie over the map and don't change its
 * fixed height. `overflow: 'hidden'` on `map` clips the map to the rounded corners.
 */
const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1 },
  top: { flexDirection: 'row', alignItems: 'center', gap: 9, marginBottom: 14 },
  names: { flex: 1, minWidth: 0 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  name: { fontFamily: fonts.black, fontSize: 18, lineHeight: 22, color: c.text },
  map: {
    height: 330,
    overflow: 'hidden',
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  status: { position: 'absolute', top: 10, right: 10 },
  noLine: {
    position: 'absolute',
    left: 10,
    right: 10,
    bottom: 10,
    padding: 10,
    overflow: 'hidden',
    borderRadius: radius.md,
    ...texts.note,
    textAlign: 'center',
    color: c.text,
    backgroundColor: c.surface,
  },
  trip: {
    ...bordered(c),
    gap: 6,
    padding: 14,
    marginTop: 12,
    borderRadius: radius.lg,
  },
  arrow: {
    width: 26,
    height: 26,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
  },
  place: { ...texts.strong, fontSize: 15, color: c.text },
  // With large text, the buttons wrap onto two rows.
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 12 },
  action: { flexGrow: 1 },
  rows: { gap: 9 },
  problem: { ...texts.body, marginTop: 9, color: c.danger },
}));
