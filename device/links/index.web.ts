import type { Links } from './types';

export const links: Links = {
  async open(url) {
    if (/^https?:/i.test(url)) window.open(url, '_blank', 'noopener');
    // Other addresses belong to other programs: the browser hands them over and the page stays.
    else window.location.assign(url);
  },
  dial: (phoneNumber) => links.open(`tel:${phoneNumber}`),
  async openSettings() {
    throw new Error('A page can’t open the settings of its browser.');
  },
};
