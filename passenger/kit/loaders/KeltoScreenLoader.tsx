/*
 * Fills a page with a header, a loading notice and a grey sketch of the content that is on its
 * way. The variant picks a drawing function from a table, and that function composes the sketch
 * from a few shared shapes. One animated opacity is created by the loader and reaches the shapes
 * through a context, so the whole sketch pulses together without passing the value through each
 * layer.
 */
import { createContext, type ReactNode, useContext } from 'react';
import { Animated, type DimensionValue, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { OfflineBar } from '../OfflineBar';
import { Screen } from '../Screen';
import { usePulse } from './pulse';

/**
 * Names the kind of page to sketch. A new name needs an entry in `SKELETONS` too, or the loader
 * shows only its header and notice.
 */
type Variant = 'list' | 'form' | 'profile' | 'card' | 'trip' | 'qr';

interface Props {
  eyebrow?: string;
  title?: string;
  subtitle?: string;
  icon?: IconName;
  variant?: Variant;
}

/**
 * The default of 1 applies to shapes outside the loader: they are drawn at full opacity and don't
 * pulse.
 */
const Pulse = createContext<Animated.Value | number>(1);

/** A placeholder for a whole page while its first data load. */
export function KeltoScreenLoader({
  eyebrow = 'KELTO',
  title,
  subtitle,
  icon = 'sync-outline',
  variant = 'list',
}: Props) {
  const { styles, colors } = useThemed(sheet);
  const pulse = usePulse(720);
  // The entry is called as a plain function during render and is not a component. It must
  // therefore use no hooks, since another variant would change their order; it gets the styles and
  // colors as arguments instead.
  const skeleton = SKELETONS[variant];
  return (
    <Screen>
      {/* Without a connection, the loader may stay for long, so say why. */}
      <OfflineBar />
      <View style={styles.header}>
        <View style={styles.mark}>
          <KeltoBrandMark size={24} color={colors.brandNavy} />
        </View>
        <View style={styles.fill}>
          <Text style={styles.eyebrow}>{eyebrow}</Text>
          <Text accessibilityRole="header" style={styles.title}>
            {title}
          </Text>
          <Text style={styles.subtitle}>{subtitle}</Text>
        </View>
      </View>
      <View {...ANNOUNCED_NEWS} style={styles.status}>
        <View style={styles.statusIcon}>
          <Icon name={icon} size={21} color={colors.navy} />
        </View>
        <View style={styles.fill}>
          <Text style={styles.statusTitle}>Cargando información</Text>
          <Text style={styles.statusText}>Un momento mientras preparamos esta sección.</Text>
        </View>
        <Spinner size="small" color={colors.tealDark} />
      </View>
      <Pulse.Provider value={pulse}>{skeleton?.(styles, colors)}</Pulse.Provider>
    </Screen>
  );
}

interface BlockProps {
  width?: DimensionValue;
  height?: number;
  round?: number;
}

/**
 * The basic grey bar. The size and corner radius come after the shared style, and the opacity
 * comes from the nearest provider.
 */
export function SkeletonBlock({ width = '100%', height = 12, round = 7 }: BlockProps) {
  const { styles } = useThemed(sheet);
  const opacity = useContext(Pulse);
  return <Animated.View style={[styles.bar, { width, height, borderRadius: round, opacity }]} />;
}

/**
 * A square shape, which becomes a circle when `round` is half of `size`, as with 12 and 6. A given
 * color replaces the grey of the shared style because it comes later in the array.
 */
function PulsingTile({ size, round, color }: { size: number; round: number; color?: string }) {
  const { styles } = useThemed(sheet);
  const opacity = useContext(Pulse);
  return (
    <Animated.View
      style={[
        styles.bar,
        { width: size, height: size, borderRadius: round, opacity },
        color !== undefined && { backgroundColor: color },
      ]}
    />
  );
}

type Bar = [width: DimensionValue, height: number, round: number];

/**
 * Stacks bars in a column that takes the width left over in its row, so percentages refer to that
 * column and not to the card. The bars never change order, so their index will do as a key.
 */
function Bars({ bars }: { bars: Bar[] }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.bars}>
      {bars.map(([width, height, round], index) => (
        <SkeletonBlock key={index} width={width} height={height} round={round} />
      ))}
    </View>
  );
}

function Heading({ left, right }: { left: number; right: number }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.heading}>
      <SkeletonBlock width={left} height={15} round={6} />
      <SkeletonBlock width={right} height={9} round={5} />
    </View>
  );
}

/**
 * The names count from one: the row with index 0 takes these widths, the row with index 1 those of
 * `EVEN`.
 */
const ODD: Bar[] = [
  ['64%', 11, 5],
  ['46%', 8, 4],
];
const EVEN: Bar[] = [
  ['52%', 11, 5],
  ['70%', 8, 4],
];

/**
 * Gives the indexes to draw repeated shapes from: a count of 3 becomes [0, 1, 2].
 */
const positions = (count: number) => Array.from({ length: count }, (_, index) => index);

/**
 * Returns a bare array of cards, so each needs a key. The cards are spaced by their own bottom
 * margin and need no wrapper.
 */
function Rows({ count }: { count: number }) {
  const { styles } = useThemed(sheet);
  return positions(count).map((row) => (
    <View key={row} style={[styles.card, styles.row]}>
      <PulsingTile size={38} round={12} />
      <Bars bars={row % 2 === 0 ? ODD : EVEN} />
      <SkeletonBlock width={18} height={18} round={9} />
    </View>
  ));
}

/**
 * Draws the inside of a large card: a tile with bars, a divider and two columns of equal width.
 * The caller supplies the card around it, which lets the same layout sit on a light or a dark
 * background. The corner radius follows the tile at a third of its size, so 64 gives about 21 and
 * 52 about 17.
 */
function Hero({ tile, bars, figures }: { tile: number; bars: Bar[]; figures: [Bar[], Bar[]] }) {
  const { styles } = useThemed(sheet);
  return (
    <>
      <View style={styles.heroTop}>
        <PulsingTile size={tile} round={tile / 3} />
        <Bars bars={bars} />
      </View>
      <View style={styles.divider} />
      <View style={styles.figures}>
        {figures.map((figure, index) => (
          <View key={index} style={styles.figure}>
            <Bars bars={figure} />
          </View>
        ))}
      </View>
    </>
  );
}

/**
 * Derived from the sheet, so a style that is renamed or removed there shows up as a type error in
 * the drawings.
 */
type Look = ReturnType<typeof useThemed<typeof sheet>>;
type Draw = (styles: Look['styles'], colors: Look['colors']) => ReactNode;

/**
 * The entries are functions, so their elements are created at render time with the styles of the
 * current theme. It also lets them use components that read `sheet`, a constant that is only
 * initialized further down.
 */
const SKELETONS: Partial<Record<Variant, Draw>> = {
  list: () => (
    <>
      <Heading left={136} right={66} />
      <Rows count={5} />
    </>
  ),
  // Each card stands for a field, with a short bar as its label and a full-width bar as its input.
  // The label widths alternate between 32% and 42%.
  form: (styles) => (
    <>
      <Heading left={120} right={52} />
      {positions(5).map((field) => (
        <View key={field} style={[styles.card, styles.field]}>
          <SkeletonBlock width={field % 2 === 0 ? '32%' : '42%'} height={8} round={4} />
          <SkeletonBlock height={22} round={8} />
        </View>
      ))}
    </>
  ),
  // `darkHero` must stay last in the array, because it replaces the border and background colors
  // that `card` sets.
  profile: (styles) => (
    <>
      <View style={[styles.card, styles.hero, styles.darkHero]}>
        <Hero
          tile={64}
          bars={[
            ['58%', 16, 6],
            ['76%', 9, 5],
            ['44%', 8, 4],
          ]}
          figures={[
            [
              ['62%', 8, 4],
              ['48%', 18, 6],
            ],
            [
              ['70%', 8, 4],
              ['40%', 18, 6],
            ],
          ]}
        />
      </View>
      <Rows count={4} />
    </>
  ),
  card: (styles) => (
    <>
      <View style={[styles.card, styles.hero]}>
        <Hero
          tile={52}
          bars={[
            ['50%', 9, 5],
            ['72%', 22, 7],
            ['40%', 10, 5],
          ]}
          figures={[
            [
              ['56%', 8, 4],
              ['68%', 16, 6],
            ],
            [
              ['64%', 8, 4],
              ['54%', 16, 6],
            ],
          ]}
        />
      </View>
      <Rows count={3} />
    </>
  ),
  // Two stops joined by a line, above a rough map. The dots take the blue and lime of the theme,
  // while the other shapes stay grey. The two strokes on the map are plain views and keep still
  // while the shapes around them pulse.
  trip: (styles, colors) => (
    <>
      <View style={[styles.card, styles.hero]}>
        <View style={styles.stop}>
          <PulsingTile size={12} round={6} color={colors.blue} />
          <Bars
            bars={[
              ['24%', 7, 4],
              ['78%', 11, 5],
            ]}
          />
        </View>
        <View style={styles.connector} />
        <View style={styles.stop}>
          <PulsingTile size={12} round={6} color={colors.lime} />
          <Bars
            bars={[
              ['30%', 7, 4],
              ['68%', 11, 5],
            ]}
          />
        </View>
        <View style={styles.map}>
          <View style={[styles.stroke, styles.longStroke]} />
          <View style={[styles.stroke, styles.shortStroke]} />
          <PulsingTile size={28} round={14} />
        </View>
      </View>
      <Rows count={2} />
    </>
  ),
  // The two bars in the corner are positioned absolutely, so they don't push the large square off
  // center. At the minimum height of 330, the centered shapes take 176 + 11 + 9 and two gaps of
  // 12, or 220, and start about 55 from the top. The corner bars end at 16 + 13 + 8 + 8 = 45, just
  // above them.
  qr: (styles) => (
    <>
      <View style={[styles.card, styles.code]}>
        <View style={styles.codeTop}>
          <SkeletonBlock width={86} height={13} round={6} />
          <SkeletonBlock width={58} height={8} round={4} />
        </View>
        <PulsingTile size={176} round={18} />
        <SkeletonBlock width={116} height={11} round={5} />
        <SkeletonBlock width={72} height={9} round={5} />
      </View>
      <Rows count={2} />
    </>
  ),
};

/**
 * Some numbers here depend on the drawings. The connector is 2 wide with a left margin of 5, which
 * puts its middle at 6, the center of the 12-wide dots in the trip sketch. The map clips its
 * content, so the rotated strokes can't stick out past its rounded corners.
 */
const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1, minWidth: 0 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 14 },
  mark: {
    width: 38,
    height: 38,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.title, color: c.text },
  subtitle: { ...texts.note, color: c.muted },
  status: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 13,
    marginBottom: 14,
    borderRadius: radius.lg,
  },
  statusIcon: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  statusTitle: { ...texts.label, color: c.text },
  statusText: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
  bar: { backgroundColor: c.line },
  bars: { flex: 1, minWidth: 0, gap: 8 },
  heading: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    marginBottom: 12,
  },
  card: {
    ...bordered(c),
    marginBottom: 10,
    borderRadius: radius.lg,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 66, padding: 12 },
  field: { gap: 9, padding: 13 },
  hero: { padding: 16 },
  darkHero: { borderColor: c.brandNavy, backgroundColor: c.brandNavy },
  heroTop: { flexDirection: 'row', alignItems: 'center', gap: 13 },
  divider: { height: 1, marginVertical: 14, backgroundColor: c.line, opacity: 0.5 },
  figures: { flexDirection: 'row', gap: 14 },
  figure: { flex: 1 },
  stop: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  connector: { width: 2, height: 16, marginLeft: 5, backgroundColor: c.line },
  map: {
    height: 190,
    marginTop: 14,
    borderRadius: radius.md,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.surfaceAlt,
  },
  stroke: { position: 'absolute', height: 9, borderRadius: 5, backgroundColor: c.line },
  longStroke: { width: '70%', top: 62, transform: [{ rotate: '-8deg' }] },
  shortStroke: { width: '45%', top: 120, transform: [{ rotate: '13deg' }] },
  code: { alignItems: 'center', justifyContent: 'center', gap: 12, minHeight: 330, padding: 16 },
  codeTop: { position: 'absolute', top: 16, left: 16, gap: 8 },
}));
