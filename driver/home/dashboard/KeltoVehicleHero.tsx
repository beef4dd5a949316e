import { Animated, Image, StyleSheet, View } from 'react-native';

import { movedSideways } from '@/core/ui/movedSideways';

import { useHeroMotion } from './useHeroMotion';

interface Props {
  online: boolean;
  /** Whether the unit is just being started, resumed or stopped. */
  working: boolean;
}

/** The driver's vehicle. Its lights are on while it is online, and a finger can turn it. */
export function KeltoVehicleHero({ online, working }: Props) {
  const { light, transform, panHandlers } = useHeroMotion(online, working);
  return (
    <View aria-hidden testID="vehicle" {...panHandlers} style={styles.hero}>
      <Image
        source={require('@/assets/brand/vehicle-shadow.png')}
        resizeMode="stretch"
        style={styles.shadow}
      />
      <Animated.View style={[styles.vehicle, { opacity: online ? 1 : 0.92, transform }]}>
        <Image
          source={require('@/assets/brand/kelto-vehiculo-rotulado.png')}
          resizeMode="contain"
          style={styles.picture}
        />
        {HEADLIGHTS.map((place) => (
          <View key={place.left} style={[styles.headlight, place]}>
            <Animated.Image
              source={require('@/assets/brand/headlight-halo.png')}
              resizeMode="stretch"
              style={[styles.halo, { opacity: light }]}
            />
          </View>
        ))}
      </Animated.View>
    </View>
  );
}

/** Where the headlights are on the picture. */
const HEADLIGHTS = [
  { left: '6.5%', top: '47.2%', transform: [{ rotate: '-9deg' }] },
  { left: '45.4%', top: '46%', transform: [{ rotate: '-7deg' }] },
] as const;

const styles = StyleSheet.create({
  hero: {
    width: '100%',
    aspectRatio: 1.42,
    // The picture's empty edges. The roof must stay below the words above it.
    marginTop: -26,
    marginBottom: -56,
    ...movedSideways,
  },
  shadow: { position: 'absolute', left: 0, top: 0, width: '100%', height: '100%' },
  vehicle: {
    position: 'absolute',
    left: '6%',
    right: '6%',
    top: '6%',
    bottom: '6%',
    transformOrigin: '50% 70%',
  },
  picture: { width: '100%', height: '100%' },
  headlight: { position: 'absolute', width: '3.8%', height: '2.2%', pointerEvents: 'none' },
  halo: { position: 'absolute', left: '-510%', top: '-830%', width: '1120%', height: '1760%' },
});
