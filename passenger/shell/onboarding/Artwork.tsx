/*
 * Draws the decorative card for an onboarding page. The kind picks an entry from a table that
 * holds the heading, icons, an optional note and a component for the middle; the shared frame puts
 * them together. The colours are fixed, so the card looks the same in every theme.
 */
import { Image } from 'expo-image';
import { StyleSheet, Text, View } from 'react-native';

import { fonts } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

import type { ArtworkKind } from './pages';

/**
 * Metro resolves this call when bundling, so the path must stay a literal.
 */
const VEHICLE = require('@/assets/passenger/map/kelto-vehicle-side.png');
const LIME = '#B6F000';

interface Props {
  kind: ArtworkKind;
  /**
   * Narrows gaps and padding and lowers the least height from 150 to 126.
   */
  compact: boolean;
}

/** The navy card above each page's texts. */
export function Artwork({ kind, compact }: Props) {
  // `Body` needs its capital letter: JSX treats a lower-case tag as a built-in element, not as a
  // component.
  const { icon, title, trailing, note, Body } = ARTWORKS[kind];
  // Hidden from screen readers as a whole, so the icons and texts inside need no labels of their
  // own.
  return (
    <View aria-hidden style={[styles.card, compact && styles.compact]}>
      <View style={styles.row}>
        {icon ? <Icon name={icon} size={20} color={LIME} /> : <View style={styles.liveDot} />}
        <Text style={styles.heading}>{title}</Text>
        {trailing && <Icon name={trailing} size={20} color={LIME} />}
      </View>
      <Body />
      {note && <Text style={styles.note}>{note}</Text>}
    </View>
  );
}

interface Drawing {
  /** Without an icon, a small dot shows that something is live. */
  icon?: IconName;
  title: string;
  trailing?: IconName;
  /**
   * Without a note, the last line is left out.
   */
  note?: string;
  /**
   * A component rather than a finished element, so it is drawn only for the chosen kind.
   */
  Body: () => React.ReactNode;
}

/**
 * The type demands an entry for each kind. `Live`, `Plan` and `Detour` can be named before they
 * appear, because function declarations are hoisted.
 */
const ARTWORKS: Record<ArtworkKind, Drawing> = {
  live: { title: 'Movimiento en vivo', trailing: 'map-outline', Body: Live },
  plan: {
    icon: 'navigate-circle-outline',
    title: 'Planifica tu viaje',
    trailing: 'calendar-outline',
    note: 'Revisa el precio antes de confirmar',
    Body: Plan,
  },
  detour: {
    icon: 'git-branch-outline',
    title: 'Opciones de bajada',
    note: 'Compara las opciones disponibles',
    Body: Detour,
  },
  location: {
    icon: 'shield-checkmark-outline',
    title: 'Tu ubicación',
    note: 'Tú controlas el permiso',
    // `styles` is defined further down. That works because this function runs only when drawn,
    // after the module has loaded.
    Body: () => <Icon name="locate-outline" size={58} color={LIME} style={styles.centred} />,
  },
};

/**
 * The line comes first in the track, so the vehicles and the person are drawn over it. The three
 * labels below follow the order of those three figures.
 */
function Live() {
  return (
    <View style={styles.live}>
      <View style={styles.track}>
        <View style={styles.line} />
        <Image source={VEHICLE} contentFit="contain" style={styles.vehicle} />
        <View style={styles.person}>
          <Icon name="person" size={17} color="#071E46" />
        </View>
        <Image source={VEHICLE} contentFit="contain" style={styles.vehicle} />
      </View>
      <View style={styles.labels}>
        {['Se acerca', 'Tu acceso', 'Ya pasó'].map((label) => (
          <Text key={label} style={styles.note}>
            {label}
          </Text>
        ))}
      </View>
    </View>
  );
}

function Plan() {
  // Icon and text of each row, from top to bottom. The text is also the key, so it must be unique
  // in the list.
  const stops: [IconName, string][] = [
    ['radio-button-on-outline', 'Tu ubicación'],
    ['location-outline', 'Destino elegido'],
  ];
  return (
    <View style={styles.band}>
      {stops.map(([icon, label]) => (
        <View key={label} style={styles.row}>
          <Icon name={icon} size={17} color={LIME} />
          <Text style={styles.label}>{label}</Text>
        </View>
      ))}
    </View>
  );
}

/**
 * Sets two choices side by side; each tile has `flex: 1`, so they are equally wide.
 */
function Detour() {
  const ways: [IconName, string][] = [
    ['walk-outline', 'En el trayecto'],
    ['location-outline', 'Con desvío'],
  ];
  return (
    <View style={styles.row}>
      {ways.map(([icon, label]) => (
        <View key={label} style={[styles.band, styles.tile]}>
          <Icon name={icon} size={22} color={LIME} />
          <Text style={styles.label}>{label}</Text>
        </View>
      ))}
    </View>
  );
}

/**
 * `line` has no top or bottom, so the track's `alignItems` centres it vertically. `person` is a
 * circle because its radius, 17, is half of its 34 points. `heading` takes the free width, which
 * pushes a trailing icon to the right edge.
 */
const styles = StyleSheet.create({
  card: {
    justifyContent: 'space-between',
    gap: 10,
    minHeight: 150,
    padding: 16,
    borderRadius: 18,
    backgroundColor: '#071E46',
  },
  compact: { gap: 6, minHeight: 126, padding: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  liveDot: { width: 9, height: 9, borderRadius: 5, backgroundColor: LIME },
  heading: { flex: 1, ...texts.strong, color: '#FFFFFF' },
  label: { flexShrink: 1, ...texts.body, color: '#FFFFFF' },
  note: { fontFamily: fonts.medium, fontSize: 11, color: '#B8CBE6' },
  live: { gap: 6 },
  track: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  line: {
    position: 'absolute',
    right: 0,
    left: 0,
    height: 3,
    borderRadius: 2,
    backgroundColor: LIME,
  },
  vehicle: { width: 58, height: 30 },
  person: {
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 17,
    backgroundColor: LIME,
  },
  labels: { flexDirection: 'row', justifyContent: 'space-between' },
  band: {
    gap: 7,
    padding: 10,
    borderRadius: 12,
    backgroundColor: 'rgba(255, 255, 255, .08)',
  },
  tile: { flex: 1, alignItems: 'center' },
  centred: { alignSelf: 'center' },
});
