/*
 * Draws one of the two mode cards: a badge, a picture, a text and the button that enters the mode.
 * Wording and colours come from tables indexed by mode, so both cards share one layout. The
 * picture isn't placed in the flow: an empty box reserves its space, the box's measured frame is
 * kept in state, and the picture is then laid over the card at that frame. It therefore mounts
 * only after the first layout, and its readiness is reported to the parent after that. The parent
 * also decides the sizes, which card is in front and which mode is being entered.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { useState } from 'react';
import { type LayoutRectangle, StyleSheet, Text, View } from 'react-native';

import type { PreferredMode } from '@/core/session/preferredMode';
import { fonts } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { StaticModeArtwork } from './StaticModeArtwork';

interface Props {
  mode: PreferredMode;
  /**
   * Changes the passenger's card only.
   */
  isDark: boolean;
  /** The mode that is being entered, on either card. */
  busy: PreferredMode | null;
  /** Whether this is the card in front. Only its button can be focused. */
  isCurrent: boolean;
  /**
   * The height and width wanted for the picture. On a crowded card the box may shrink below this
   * height, and the picture then follows the measured one.
   */
  artworkHeight: number;
  artworkWidth: number;
  cardHeight: number;
  onPress: () => void;
  /**
   * Handed on to the picture, which calls it. That can't happen before the box has been measured
   * with a width and height above zero.
   */
  onArtworkReady: (mode: PreferredMode) => void;
}

export function ModeCard({ mode, isDark, busy, isCurrent, cardHeight, ...props }: Props) {
  const { artworkHeight, artworkWidth, onPress, onArtworkReady } = props;
  const copy = COPY[mode];
  // The driver is tested first, so `isDark` counts only for the passenger: driver with `isDark`
  // false still gets `FACES.driver`, passenger with `isDark` true gets `FACES.dark`.
  const face = mode === 'driver' ? FACES.driver : isDark ? FACES.dark : FACES.light;
  // The box's place relative to the gradient, or null before the first layout. The picture's layer
  // is positioned in the shell instead, which works because the gradient fills the shell from its
  // top left corner. Padding on the shell would shift the picture away from its box.
  const [frame, setFrame] = useState<LayoutRectangle | null>(null);

  // While any mode is being entered, the buttons of both cards are disabled, so a second choice
  // can't start. Full opacity keeps them from fading. With `busy` at `driver`, the driver's button
  // shows the spinner and `Preparando...`, and the passenger's keeps its usual text. The card that
  // isn't in front gets a `tabIndex` of -1, so the keyboard doesn't reach a button that is out of
  // view.
  return (
    <View style={[styles.shell, { height: cardHeight }]}>
      <View style={styles.depth} />
      <LinearGradient
        colors={face.gradient}
        start={{ x: 0, y: 0 }}
        end={{ x: 1, y: 1 }}
        style={[styles.face, { borderColor: face.border }]}
      >
        <View style={[styles.glow, { backgroundColor: face.glow }]} />
        <View style={styles.topLine} />
        <View style={[styles.badge, { backgroundColor: face.badge }]}>
          <Icon name={copy.icon} size={14} color={face.badgeText} />
          <Text maxFontSizeMultiplier={1.1} style={[styles.badgeText, { color: face.badgeText }]}>
            {copy.badge}
          </Text>
        </View>
        <View
          onLayout={({ nativeEvent }) => setFrame((last) => settled(last, nativeEvent.layout))}
          style={[styles.artwork, { width: artworkWidth, height: artworkHeight }]}
        >
          <View style={styles.backing}>
            <LinearGradient colors={['#E3ECF600', '#C9D9EA']} style={styles.floor} />
          </View>
        </View>
        <View>
          <Text
            accessibilityRole="header"
            aria-level={2}
            maxFontSizeMultiplier={1.25}
            style={[styles.title, { color: face.title }]}
          >
            {copy.title}
          </Text>
          <Text
            maxFontSizeMultiplier={1.25}
            numberOfLines={3}
            style={[styles.description, { color: face.description }]}
          >
            {copy.description}
          </Text>
        </View>
        <Press
          accessibilityLabel={copy.actionLabel}
          aria-busy={busy === mode}
          disabled={busy !== null}
          disabledOpacity={1}
          tabIndex={isCurrent ? 0 : -1}
          onPress={onPress}
          style={styles.action}
        >
          <LinearGradient colors={['#D8FF00', '#A9E900']} style={styles.actionFace}>
            <Text
              adjustsFontSizeToFit
              maxFontSizeMultiplier={1.2}
              minimumFontScale={0.75}
              numberOfLines={1}
              style={styles.actionText}
            >
              {busy === mode ? 'Preparando...' : copy.action}
            </Text>
            <View style={styles.actionBadge}>
              {busy === mode ? (
                <Spinner size="small" color="#FFFFFF" />
              ) : (
                <Icon name="arrow-forward" size={18} color="#FFFFFF" />
              )}
            </View>
          </LinearGradient>
        </Press>
      </LinearGradient>
      {/* Drawn above the face: some phones don't show a picture inside a transformed gradient. */}
      {frame && frame.width > 0 && frame.height > 0 && (
        <View
          pointerEvents="none"
          style={[
            styles.artworkLayer,
            { left: frame.x, top: frame.y, width: frame.width, height: frame.height },
          ]}
        >
          <StaticModeArtwork mode={mode} height={frame.height} onReady={onArtworkReady} />
        </View>
      )}
    </View>
  );
}

/** Ignores layout changes of less than half a pixel, which would redraw the picture. */
function settled(last: LayoutRectangle | null, next: LayoutRectangle): LayoutRectangle {
  // Without an earlier frame, the new one is always taken. Otherwise one side that differs by half
  // a pixel or more is enough: a height going from 180 to 180.4 is ignored, and to 180.5 is taken.
  // The comparison is with the frame that was kept, not the last one reported, so small steps add
  // up and are taken in the end: 180.3 is ignored, and 180.6 after it is not.
  const hasMoved =
    !last ||
    (['x', 'y', 'width', 'height'] as const).some(
      (side) => Math.abs(next[side] - last[side]) >= 0.5,
    );
  // Returning the same object matters: React sees an unchanged state and doesn't draw the card
  // again for it.
  return hasMoved ? next : last;
}

/**
 * Indexed by `PreferredMode`, so a new mode needs an entry here. `as const` keeps the icon names
 * as literal types instead of plain strings.
 */
const COPY = {
  passenger: {
    icon: 'person',
    badge: 'PASAJERO',
    title: 'Quiero viajar',
    description: 'Encuentra tu próximo viaje y llega a donde quieras.',
    action: 'Elegir modo viajero',
    actionLabel: 'Elegir modo pasajero',
  },
  driver: {
    icon: 'car-sport',
    badge: 'CONDUCTOR',
    title: 'Quiero conducir',
    description: 'Conecta tu vehículo, realiza viajes y genera ingresos.',
    action: 'Elegir modo conductor',
    actionLabel: 'Elegir modo conductor',
  },
} as const;

/** The passenger's card follows the theme, the driver's is dark in both. */
const FACES = {
  light: {
    gradient: ['#FFFFFF', '#F0F5FF'],
    border: '#D3DFED',
    glow: 'rgba(7,87,232,0.06)',
    badge: '#E8EFF8',
    badgeText: '#071E46',
    title: '#071E46',
    description: '#56687E',
  },
  dark: {
    gradient: ['#142E4D', '#0B1D33'],
    border: '#2F4D6E',
    glow: 'rgba(133,184,255,0.08)',
    badge: 'rgba(255,255,255,0.1)',
    badgeText: '#FFFFFF',
    title: '#FFFFFF',
    description: '#B9C7D8',
  },
  driver: {
    gradient: ['#0A1B35', '#12365D'],
    border: '#B6F000',
    glow: 'rgba(182,240,0,0.09)',
    badge: 'rgba(182,240,0,0.16)',
    badgeText: '#CFFF3D',
    title: '#FFFFFF',
    description: '#C6D3E2',
  },
} as const;

/**
 * Several numbers depend on each other. The shell takes 94% of its parent, which at a width of 360
 * leaves 10.8 on each side, enough for the 5 by which `depth` sticks out on the right. The face's
 * padding and border add up to 14. `glow` and `topLine` rely on its `overflow: 'hidden'` to be cut
 * at the rounded corners. In the button, a badge of 34 in a height of 50 leaves 8 above and below,
 * the same as the padding on its right. `artworkLayer` repeats the radius of `backing`, so the
 * corners of the two match.
 */
const styles = StyleSheet.create({
  shell: { width: '94%', alignSelf: 'center' },
  depth: {
    position: 'absolute',
    top: 9,
    bottom: 9,
    right: -5,
    width: 64,
    borderRadius: 28,
    backgroundColor: '#0B2247',
    transform: [{ perspective: 700 }, { rotateY: '-12deg' }],
  },
  face: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'space-between',
    overflow: 'hidden',
    padding: 12.7,
    borderWidth: 1.3,
    borderRadius: 28,
    boxShadow: '0 7px 16px rgba(7,30,70,0.16)',
  },
  glow: {
    position: 'absolute',
    top: -70,
    right: -60,
    width: 200,
    height: 200,
    borderRadius: 100,
  },
  topLine: {
    position: 'absolute',
    top: 0,
    width: 72,
    height: 3,
    borderBottomLeftRadius: 3,
    borderBottomRightRadius: 3,
    backgroundColor: '#B6F000',
  },
  badge: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 28,
    paddingHorizontal: 11,
    borderRadius: 14,
  },
  badgeText: { fontFamily: fonts.black, fontSize: 10.5, letterSpacing: 1 },
  // The padding keeps the light backing smaller than the picture, so that its edge doesn't show. In
  // browsers, text can grow without a limit, so the picture must be able to shrink.
  artwork: { flexShrink: 1, minHeight: 0, padding: 2 },
  backing: {
    flex: 1,
    justifyContent: 'flex-end',
    overflow: 'hidden',
    borderRadius: 20,
    backgroundColor: '#EDF3FA',
  },
  floor: { height: 33 },
  artworkLayer: { position: 'absolute', overflow: 'hidden', borderRadius: 20 },
  title: { fontFamily: fonts.black, fontSize: 21, lineHeight: 27, textAlign: 'center' },
  description: {
    maxWidth: 290,
    paddingHorizontal: 12,
    ...texts.body,
    lineHeight: 18,
    textAlign: 'center',
  },
  action: { alignSelf: 'stretch', borderRadius: 17 },
  actionFace: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    height: 50,
    paddingLeft: 16,
    paddingRight: 8,
    borderRadius: 17,
  },
  actionText: { flexShrink: 1, fontFamily: fonts.black, fontSize: 14, color: '#071E46' },
  actionBadge: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 34,
    height: 34,
    borderRadius: 17,
    backgroundColor: '#071E46',
  },
});
