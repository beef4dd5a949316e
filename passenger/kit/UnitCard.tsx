/*
 * Draws one transport unit as a card: a vehicle tile, its name, its route, a chip for the signal
 * and an arrival label. The body and the star button are sibling pressables, so a press on the
 * star does not also trigger the action of the card. Favorites are controlled from outside: the
 * card reports a press through its callback and looks different only once the parent passes new
 * props.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { useTrackingSignal } from '@/passenger/maps/useTrackingSignal';

import { StatusChip } from './StatusChip';

/**
 * A unit may arrive with any of these missing, so the card has a fallback for each text it shows.
 * The whole unit goes to the tracking hook, which decides whether the signal counts as live.
 */
export interface UnitRow {
  type?: string;
  code?: string;
  plate?: string;
  route?: { name?: string } | string | null;
  signal?: string;
  status?: string;
  lastSeenAt?: string;
  etaLabel?: string;
}

interface Props {
  unit: UnitRow;
  favorite?: boolean;
  favoritePending?: boolean;
  /**
   * Without this callback the star button is left out, but a favorite still gets the small star
   * beside its name.
   */
  onFavorite?: () => void;
  /**
   * Without this callback the body is disabled, keeps its full opacity and loses its button role,
   * so it reads as plain content.
   */
  onPress?: () => void;
}

const GOLD = '#F4B323';

export function UnitCard({
  unit,
  favorite = false,
  favoritePending = false,
  onFavorite,
  onPress,
}: Props) {
  const { styles, colors } = useThemed(sheet);
  const isLive = useTrackingSignal(unit) === 'LIVE';
  // The match is case-sensitive and works anywhere in the type. A missing type becomes an empty
  // string and so gets the bus icon.
  const isCar = String(unit.type ?? '').includes('CARRO');
  // `||` rather than `??`, so that an empty code also falls through to the plate.
  const name = unit.code || unit.plate || 'Unidad';
  return (
    <View style={styles.card}>
      <Press
        disabled={!onPress}
        disabledOpacity={1}
        accessibilityRole={onPress && 'button'}
        onPress={onPress}
        style={styles.body}
      >
        <View style={styles.vehicle}>
          <Icon name={isCar ? 'car-sport' : 'bus'} size={22} color={colors.white} />
        </View>
        <View style={styles.texts}>
          <View style={styles.row}>
            <Text numberOfLines={1} style={styles.title}>
              {name}
            </Text>
            {favorite && <Icon name="star" size={13} color={GOLD} />}
          </View>
          <Text numberOfLines={1} style={styles.route}>
            {routeLine(unit.route)}
          </Text>
          <View style={[styles.row, styles.foot]}>
            <StatusChip
              tone={isLive ? 'green' : 'warning'}
              label={isLive ? 'En vivo' : 'Señal débil'}
            />
            <Text style={styles.eta}>{unit.etaLabel || 'Actualizando'}</Text>
          </View>
        </View>
      </Press>
      {onFavorite && (
        <Press
          accessibilityLabel={`${favorite ? 'Quitar' : 'Guardar'} unidad favorita ${name}`}
          disabled={favoritePending}
          onPress={onFavorite}
          style={styles.favorite}
        >
          <Icon
            name={favorite ? 'star' : 'star-outline'}
            size={21}
            color={favorite ? GOLD : colors.muted}
          />
        </Press>
      )}
    </View>
  );
}

/**
 * `typeof null` is 'object', so null takes the first branch and needs the `?.`; it gives an empty
 * line. Undefined and an empty string reach the second branch and give 'Trayecto activo'.
 */
function routeLine(route: UnitRow['route']): string {
  if (typeof route === 'object') return route?.name ?? '';
  return route || 'Trayecto activo';
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    marginBottom: 10,
    borderRadius: radius.lg,
  },
  body: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 12,
  },
  vehicle: {
    width: 44,
    height: 44,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.brandNavy,
  },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  title: { flexShrink: 1, ...texts.strong, color: c.text },
  route: { ...texts.note, color: c.muted },
  foot: { justifyContent: 'space-between' },
  eta: { fontFamily: fonts.bold, fontSize: 12, color: c.text },
  favorite: {
    width: 44,
    height: 44,
    marginRight: 8,
    alignItems: 'center',
    justifyContent: 'center',
  },
}));
