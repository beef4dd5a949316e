import { act, fireEvent, screen } from 'expo-router/testing-library';
import { ScrollView, StyleSheet } from 'react-native';

import { linksControls } from '@/device/links/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { openScreen } from '@/testing/openScreen';

import { bannerTarget, shownBanners } from './bannerRules';
import { HomeBannerCarousel } from './HomeBannerCarousel';

beforeEach(resetPhone);

const banner = (id: string, more: object = {}) => ({ id, title: id, imageUrl: 'x.png', ...more });

test('only banners with a picture are shown, and none for what was withdrawn', () => {
  const kept = shownBanners([
    banner('viaje'),
    banner('sin foto', { imageUrl: ' ' }),
    banner('a', { subtitle: 'Recarga ENERGÍA' }),
    banner('b', { ctaUrl: '/saldo-y-energ' }),
  ]);
  expect(kept.map(({ id }) => id)).toEqual(['viaje']);
});

test.each([
  [' /passenger/wallet ', { screen: '/passenger/wallet' }],
  ['HTTPS://example.com', { page: 'HTTPS://example.com' }],
  ['javascript:alert(1)', null],
  ['//example.com', null],
  [undefined, null],
])('%s leads to %j', (address, target) => expect(bannerTarget(address)).toEqual(target));

test('a tap opens a web page outside the app, but a screen inside it', async () => {
  const items = [
    banner('Web', { ctaUrl: 'https://example.com/' }),
    banner('Cartera', { ctaUrl: '/passenger/wallet' }),
  ];
  const Strip = () => <HomeBannerCarousel items={items} />;
  const { leadsTo } = await openScreen('passenger/banners', Strip, {
    neighbours: ['passenger/wallet'],
  });
  fireEvent.press(screen.getByRole('button', { name: 'Web' }));
  expect(linksControls.opened()).toEqual(['https://example.com/']);
  fireEvent.press(screen.getByRole('button', { name: 'Cartera' }));
  await leadsTo('/passenger/wallet');
});

describe('the marked dot', () => {
  afterEach(() => jest.useRealTimers());

  const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms));
  const marked = () => {
    const widths = screen.UNSAFE_root.findAll(({ type }) => (type as unknown) === 'View')
      .map(({ props }) => StyleSheet.flatten(props.style) ?? {})
      .filter(({ height, borderRadius }) => height === 6 && borderRadius === 3)
      .map(({ width }) => width);
    return widths.indexOf(Math.max(...widths));
  };
  /** Reports scroll positions, in pages, as often as a phone does. */
  const move = (...places: number[]) =>
    places.map((place) => {
      const nativeEvent = { contentOffset: { x: place * 390, y: 0 } };
      fireEvent.scroll(screen.UNSAFE_getByType(ScrollView), { nativeEvent });
      pass(60);
      return marked();
    });

  beforeEach(async () => {
    const items = ['a', 'b', 'c'].map((id) => banner(id));
    const Strip = () => <HomeBannerCarousel items={items} />;
    const { layOut } = await openScreen('passenger/banners', Strip);
    jest.useFakeTimers();
    layOut();
  });

  test('moves once at each automatic change, even if that passes another page', () => {
    pass(5000);
    expect(move(0.01, 0.5, 0.99)).toEqual([1, 1, 1]);
    pass(5000);
    pass(5000);
    expect(move(1.99, 1.01, 0.01)).toEqual([0, 0, 0]);
  });

  test('follows a swipe once it has ended, and no automatic change interrupts it', () => {
    pass(4900);
    expect(move(0.1, 0.5, 0.9, 1)).toEqual([0, 0, 0, 0]);
    pass(100);
    expect(marked()).toBe(1);
    move(0.7, 0.9, 1);
    pass(100);
    expect(marked()).toBe(1);
  });
});
