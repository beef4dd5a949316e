import { fireEvent, screen } from 'expo-router/testing-library';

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
