import { StyleSheet, Text, View } from 'react-native';

import { fonts } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';

const NAVY = '#071E46';
const LIME = '#B6F000';

type Variant = 'corridor' | 'stop' | 'origin' | 'pickup' | 'destination' | 'dropoff' | 'place';

interface Look {
  label: string;
  icon?: IconName;
  isNavy?: boolean;
}

const LOOKS: Record<Variant, Look> = {
  corridor: { label: 'Punto del trayecto' },
  stop: { label: 'Punto de encuentro', icon: 'people' },
  origin: { label: 'Origen', isNavy: true },
  pickup: { label: 'Punto de recogida', icon: 'walk' },
  destination: { label: 'Destino', icon: 'flag', isNavy: true },
  dropoff: { label: 'Punto de bajada', icon: 'flag', isNavy: true },
  place: { label: 'Punto de encuentro', icon: 'location' },
};

const SIZES = {
  full: { frame: [46, 54], pin: 38, border: 2.5, halo: 42, icon: 19, tip: [12, 9] },
  compact: { frame: [39, 47], pin: 32, border: 2, halo: 35, icon: 16, tip: [10, 8] },
} as const;

interface Props {
  variant?: Variant;
  compact?: boolean;
  accentColor?: string;
  routeCode?: string;
  /** The number of a stop along its trayecto. */
  sequence?: number;
}

/** The pin inside a marker. Its colours are the same in both themes. */
export function KeltoMapPin({
  variant = 'corridor',
  compact = false,
  accentColor,
  routeCode,
  sequence = 0,
}: Props) {
  const { label, icon, isNavy = false } = LOOKS[variant];
  const accent = isNavy ? NAVY : accentColor || LIME;
  const ink = accent === NAVY ? LIME : NAVY;
  const { frame, pin, border, halo, icon: iconSize, tip } = SIZES[compact ? 'compact' : 'full'];
  const circle = (size: number) => ({ width: size, height: size, borderRadius: size / 2 });

  function content() {
    if (variant === 'corridor') {
      return (
        <View style={[styles.center, circle(pin * 0.75), { backgroundColor: NAVY }]}>
          <KeltoBrandMark size={pin * 0.5} color={LIME} />
        </View>
      );
    }
    if (variant === 'origin') return <View style={[circle(11), styles.dot]} />;
    if (variant === 'stop' && Number.isInteger(sequence) && sequence > 0) {
      return <Text style={[styles.number, { color: ink }]}>{sequence}</Text>;
    }
    return <Icon name={icon ?? 'location'} size={iconSize} color={ink} />;
  }

  return (
    <View
      pointerEvents="none"
      accessible
      role="img"
      accessibilityLabel={variant === 'corridor' ? `${label} ${routeCode || 'Kelto'}` : label}
      style={[styles.frame, { width: frame[0], height: frame[1] }]}
    >
      <View
        style={[
          styles.halo,
          circle(halo),
          { backgroundColor: accent === NAVY ? 'rgba(7,30,70,.16)' : 'rgba(182,240,0,.18)' },
        ]}
      />
      <View
        style={[
          styles.tip,
          {
            top: (halo + pin) / 2 - 1,
            borderLeftWidth: tip[0] / 2,
            borderRightWidth: tip[0] / 2,
            borderTopWidth: tip[1],
            borderTopColor: accent,
          },
        ]}
      />
      <View
        style={[
          styles.center,
          circle(pin),
          {
            marginTop: (halo - pin) / 2,
            borderWidth: border,
            borderColor: isNavy ? LIME : NAVY,
            backgroundColor: accent,
          },
        ]}
      >
        {content()}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { alignItems: 'center' },
  center: { alignItems: 'center', justifyContent: 'center' },
  halo: { position: 'absolute', top: 0 },
  dot: { backgroundColor: '#FFFFFF' },
  number: { fontFamily: fonts.black, fontSize: 14, fontWeight: '800' },
  tip: {
    position: 'absolute',
    width: 0,
    height: 0,
    borderLeftColor: 'transparent',
    borderRightColor: 'transparent',
  },
});
