import { useRouter } from 'expo-router';
import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, radius, shadow, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { routeColor } from '@/passenger/kit/routeColors';
import { useTravel } from '@/passenger/ride/useTravel';

import { AccessNotice, RouteNotice } from '../cards/MapNotices';
import { PhaseBanner } from '../cards/PhaseBanner';
import { FAR_AWAY, OUTDATED } from '../state/availability';
import type { HomeOnScreen } from '../useHomeScreen';
import { AlertRow } from './AlertRow';
import { Choices } from './Choices';

const SENSES = [
  { value: 'BOTH', label: 'Ambos' },
  { value: 'IDA', label: 'Ida' },
  { value: 'VUELTA', label: 'Vuelta' },
] as const;

/** The tools and notices at the top of the expanded map. */
export function TopOverlay({ home }: { home: HomeOnScreen }) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const openTravel = useTravel();
  const { choices, demo, isLocating, location, ride, shown, visibleUnits, watch } = home;
  function status(): string {
    if (home.isOutdated) return OUTDATED;
    if (home.isFar) return FAR_AWAY;
    const isComing = !demo && shown.approachRoute?.operationalEnabled === false;
    return isComing ? 'Próximamente en operación' : home.summary;
  }

  const tool = (label: string, icon: IconName, onPress: () => void, isBusy = false) => (
    <Press accessibilityLabel={label} aria-busy={isBusy} onPress={onPress} style={styles.tool}>
      <Icon name={icon} size={20} color={colors.blueText} />
    </Press>
  );
  function leave(open: () => void) {
    home.closeMap();
    open();
  }

  return (
    <View pointerEvents="box-none" style={styles.stack}>
      {home.phase && <PhaseBanner phase={home.phase} onHide={home.hidePhase} />}
      {/* With large text, the alert's settings are taller than a phone. */}
      <ScrollView keyboardShouldPersistTaps="handled" style={styles.panel}>
        <View style={styles.row}>
          {tool('Cerrar mapa', 'chevron-down', home.closeMap)}
          <Press
            accessibilityLabel={ride ? 'Ver mi viaje' : '¿A dónde vas?'}
            onPress={() =>
              leave(ride ? () => router.navigate('/passenger/(tabs)/routes') : openTravel)
            }
            style={styles.search}
          >
            <Icon name={ride ? 'car' : 'search'} size={18} color={colors.blueText} />
            <View style={styles.texts}>
              <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.title}>
                {ride ? 'Mi viaje' : '¿A dónde vas?'}
              </Text>
              <Text numberOfLines={1} style={styles.note}>
                {isLocating ? 'Buscando tu ubicación…' : location.label || 'Tu ubicación actual'}
              </Text>
            </View>
          </Press>
          {tool('Programar viaje', 'calendar-outline', () =>
            leave(() => router.navigate('/passenger/(tabs)/profile/scheduled-rides')),
          )}
          {tool(
            'Centrar mi ubicación',
            isLocating ? 'hourglass-outline' : 'locate',
            home.locate,
            isLocating,
          )}
        </View>
        <View style={styles.row}>
          <View style={[styles.dot, visibleUnits.length > 0 && styles.live]} />
          <Text numberOfLines={1} style={styles.status}>
            {status()}
          </Text>
          {demo && tool('Ver trayecto completo', 'map-outline', home.showDemoRoute)}
          {tool('Actualizar llegadas', 'refresh', home.asked.refreshAvailability)}
        </View>
        {watch && (
          <View style={styles.row}>
            <Text {...ANNOUNCED_NEWS} style={styles.status}>
              {watchText(watch)}
            </Text>
            {tool('Desactivar aviso de llegada', 'close', home.clearWatch)}
          </View>
        )}
        <AlertRow home={home} />
        {shown.route && (
          <Choices
            label="Mapa"
            options={SENSES}
            value={choices.sense}
            color={routeColor(shown.route.color)}
            onChange={(sense) => home.choose({ sense })}
          />
        )}
      </ScrollView>
      {/* A chosen vehicle with its card needs the room, and so do the alert's settings. */}
      {!home.followedUnit && !home.alert.isOpen && (
        <>
          <RouteNotice home={home} onPress={home.showAccess} />
          <AccessNotice home={home} expanded onPress={home.showAccess} />
        </>
      )}
    </View>
  );
}

function watchText({ unit, minutes, hasTold }: NonNullable<HomeOnScreen['watch']>): string {
  const code = unit?.code || 'KELTO';
  if (minutes === null) {
    return unit
      ? `${code} · Esperando ETA válida`
      : 'Esperando que inicie tu sentido · sin reserva';
  }
  const arrival = minutes === 0 ? 'Cerca de tu acceso' : `Aprox. ${minutes} min hasta tu acceso`;
  return `${hasTold ? 'Aviso · ' : ''}${code} · ${arrival}`;
}

const sheet = createThemedStyleSheet((c) => ({
  stack: { gap: 6, flexShrink: 1 },
  panel: {
    ...bordered(c),
    ...shadow,
    flexGrow: 0,
    flexShrink: 1,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: radius.lg,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  tool: { width: 40, height: 44, alignItems: 'center', justifyContent: 'center' },
  search: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
  },
  texts: { flex: 1, minWidth: 0 },
  title: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  dot: { width: 9, height: 9, borderRadius: 5, backgroundColor: c.muted },
  live: { backgroundColor: c.green },
  status: { ...texts.body, flex: 1, minWidth: 0, color: c.text },
}));
