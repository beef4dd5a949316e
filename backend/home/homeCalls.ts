import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { HomeBanner } from '@/domain/messages';

import type { Api } from '../http/server';
import { pictureUrl } from '../pictures/pictures';
import type { Pictures } from '../pictures/pictures';

const FOLDER = path.resolve(__dirname, '../../assets/passenger/banners');

const BANNERS = [
  {
    id: 'rutas-proximas',
    title: 'Rutas cerca de ti',
    subtitle: 'Mira qué trayectos pasan por tu zona.',
    ctaText: 'Ver rutas',
    ctaUrl: '/passenger/(tabs)/routes',
  },
  {
    id: 'paradas-cercanas',
    title: 'Paradas cercanas',
    subtitle: 'Encuentra dónde abordar.',
    ctaText: 'Ver paradas',
    ctaUrl: '/passenger/(tabs)/routes',
  },
  {
    id: 'unidades-en-movimiento',
    title: 'Unidades en movimiento',
    subtitle: 'Sigue tu Kelto en el mapa.',
    ctaText: 'Ver el mapa',
    ctaUrl: '/passenger/(tabs)/tracking',
  },
];

/** The banners on the passenger's home screen. */
export function homeCalls(api: Api, pictures: Pictures): void {
  const drawn = BANNERS.map((banner) => {
    const bytes = readFileSync(path.join(FOLDER, `${banner.id}.png`));
    return { banner, file: pictures.addOwn({ type: 'image/png', bytes }) };
  });

  api.get('/client/home', async ({ origin }) => ({
    banners: drawn.map(({ banner, file }): HomeBanner => ({
      ...banner,
      imageUrl: pictureUrl(origin, file) ?? '',
    })),
  }));
}
