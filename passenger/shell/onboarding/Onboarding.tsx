/*
 * Renders the paged guide: a bar on top, one scrollable page, and a footer with the step dots, a
 * possible error and the buttons. The index, the busy and error state and the animated values come
 * from useOnboarding; the screen reads them and sends taps back through goTo and finish. The main
 * button turns pages until the last one, where it ends the guide and asks for the location, while
 * the text links end it without asking. Page draws the current entry of PAGES.
 */
import { Image } from 'expo-image';
import { useEffect, useRef } from 'react';
import { Animated, ScrollView, Text, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { KELTO_SLOGAN } from '@/core/ui/brand';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { TextLink } from '@/passenger/kit/TextLink';

import { Artwork } from './Artwork';
import { type GuidePage, PAGES } from './pages';
import { useOnboarding } from './useOnboarding';

const MARK = require('@/assets/passenger/brand/kelto-mark.png');
/**
 * Windows lower than this get the compact layout: 739 is compact, 740 isn't.
 */
const LOW_WINDOW = 740;
// Limits large text around the page, so that there is room left to read it.
const LARGEST_FRAME = 1.4;

/** "/passenger/onboarding": introduces the passenger mode before it is first used on a device. */
export function Onboarding() {
  const { styles, colors } = useThemed(sheet);
  // The hook renders again when the window changes, so the layout follows a rotation or a resize.
  const isCompact = useWindowDimensions().height < LOW_WINDOW;
  // Busy is set while the guide is being ended, not while a page turns. During a turn the buttons
  // therefore stay enabled, and it is the lock in the hook that drops extra taps.
  const { index, busy, error, opacity, offset, goTo, finish } = useOnboarding();
  // With four pages this is index 3. There "Omitir" leaves the bar, "Ahora no" takes the place of
  // the slogan, and the main button calls finish instead of goTo.
  const isLast = index === PAGES.length - 1;
  // An index outside PAGES would give undefined, hence the check before Page is rendered. goTo
  // refuses such an index too.
  const page = PAGES[index];
  // Shared by "Omitir" and "Ahora no": both save the guide as finished without a permission
  // prompt. The promise can be dropped, because a failed save is shown through error.
  const leave = () => void finish({ withLocation: false });

  const scrollView = useRef<ScrollView>(null);
  // The ScrollView stays mounted from page to page and would keep its position, so after a page
  // that was scrolled to its end the next one would start halfway down.
  useEffect(() => scrollView.current?.scrollTo({ y: 0, animated: false }), [index]);

  // The bar and the footer lie outside the ScrollView, so the buttons stay in reach however long a
  // page gets, and only the page itself takes the fade. Screen readers meet the dots as one image,
  // labelled "Paso 2 de 4" at index 1. While busy, the links and both buttons are disabled, and
  // the main one shows "Preparando…" without an icon.
  return (
    <SafeAreaView style={styles.screen}>
      <View style={styles.column}>
        <View style={styles.bar}>
          <Image source={MARK} aria-hidden style={styles.mark} />
          <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.brand}>
            KELTO
          </Text>
          {!isLast && <TextLink kind="button" label="Omitir" disabled={busy} onPress={leave} />}
        </View>

        <ScrollView
          ref={scrollView}
          showsVerticalScrollIndicator={false}
          contentContainerStyle={[styles.content, isCompact && styles.compactContent]}
        >
          <Animated.View style={[styles.page, { opacity, transform: [{ translateY: offset }] }]}>
            {page && <Page page={page} isCompact={isCompact} />}
          </Animated.View>
        </ScrollView>

        <View style={styles.footer}>
          <View
            accessible
            accessibilityRole="image"
            accessibilityLabel={`Paso ${index + 1} de ${PAGES.length}`}
            style={styles.dots}
          >
            {PAGES.map(({ art }, position) => (
              <View key={art} style={[styles.dot, position === index && styles.currentDot]} />
            ))}
          </View>
          {!!error && (
            <Text {...ANNOUNCED_ERROR} style={styles.error}>
              {error}
            </Text>
          )}
          <View style={styles.actions}>
            {index > 0 && (
              <Press
                accessibilityLabel="Anterior"
                disabled={busy}
                onPress={() => void goTo(index - 1)}
                style={styles.back}
              >
                <Icon name="arrow-back" size={21} color={colors.text} />
              </Press>
            )}
            <Press
              aria-busy={busy}
              disabled={busy}
              onPress={() => void (isLast ? finish({ withLocation: true }) : goTo(index + 1))}
              style={styles.primary}
            >
              <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.primaryText}>
                {busy ? 'Preparando…' : isLast ? 'Permitir ubicación' : 'Continuar'}
              </Text>
              {!busy && (
                <Icon
                  name={isLast ? 'location-outline' : 'arrow-forward'}
                  size={19}
                  color={colors.onLime}
                />
              )}
            </Press>
          </View>
          <View style={styles.end}>
            {isLast ? (
              <TextLink kind="button" label="Ahora no" disabled={busy} onPress={leave} />
            ) : (
              <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.slogan}>
                {KELTO_SLOGAN}
              </Text>
            )}
          </View>
        </View>
      </View>
    </SafeAreaView>
  );
}

/**
 * Unlike the frame around it, the page sets no limit on large text: it grows with the system's
 * text size, and the ScrollView takes up the extra height.
 */
function Page({ page, isCompact }: { page: GuidePage; isCompact: boolean }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <>
      <Artwork kind={page.art} compact={isCompact} />
      <Text style={styles.eyebrow}>{page.eyebrow}</Text>
      {/* A live region, because the focus stays on the button when the page turns. */}
      <Text
        accessibilityRole="header"
        accessibilityLiveRegion="polite"
        style={[styles.title, isCompact && styles.compactTitle]}
      >
        {page.title}
      </Text>
      <Text style={styles.text}>{page.text}</Text>
      {page.points.map(({ icon, text }) => (
        <View key={text} style={styles.point}>
          <View style={styles.tile}>
            <Icon name={icon} size={19} color={colors.blueText} />
          </View>
          <Text style={styles.pointText}>{text}</Text>
        </View>
      ))}
    </>
  );
}

/**
 * Order matters wherever styles are combined, since later entries win: currentDot changes the
 * width from 7 to 24 and the colour, but keeps the height and radius of dot. content grows to fill
 * the ScrollView, so a short page is centred and a long one scrolls. The buttons have a minHeight
 * rather than a height, which lets the main one grow with large text.
 */
const sheet = createThemedStyleSheet((c) => ({
  screen: { flex: 1, backgroundColor: c.background },
  column: { flex: 1, width: '100%', maxWidth: 440, alignSelf: 'center', paddingHorizontal: 20 },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 9, minHeight: 54 },
  mark: { width: 28, height: 28 },
  brand: { flex: 1, ...texts.section, letterSpacing: 1, color: c.text },
  content: { flexGrow: 1, justifyContent: 'center', paddingVertical: 12 },
  compactContent: { paddingVertical: 5 },
  page: { gap: 10 },
  eyebrow: {
    marginTop: 8,
    fontFamily: fonts.bold,
    fontSize: 11,
    letterSpacing: 0.9,
    color: c.blueText,
  },
  title: { fontFamily: fonts.black, fontSize: 28, lineHeight: 34, color: c.text },
  compactTitle: { fontSize: 24, lineHeight: 29 },
  text: { fontFamily: fonts.medium, fontSize: 15, lineHeight: 22, color: c.muted },
  point: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  tile: {
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 11,
    backgroundColor: c.infoSoft,
  },
  pointText: { flex: 1, ...texts.body, lineHeight: 18, color: c.text },
  footer: { gap: 12, paddingTop: 10, paddingBottom: 14 },
  dots: { flexDirection: 'row', alignSelf: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: c.line },
  currentDot: { width: 24, backgroundColor: c.blue },
  error: { ...texts.body, textAlign: 'center', color: c.danger },
  actions: { flexDirection: 'row', gap: 10 },
  back: {
    ...bordered(c),
    width: 54,
    minHeight: 54,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.lg,
  },
  primary: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 54,
    paddingHorizontal: 16,
    paddingVertical: 6,
    borderRadius: radius.lg,
    backgroundColor: c.lime,
  },
  primaryText: {
    flexShrink: 1,
    fontFamily: fonts.bold,
    fontSize: 16,
    textAlign: 'center',
    ...texts.onLime,
  },
  end: { minHeight: 24, alignItems: 'center', justifyContent: 'center' },
  slogan: { ...texts.note, color: c.muted },
}));
