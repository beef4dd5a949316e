/*
 * Draws notifications as buttons over the page, newest first, and removes each after six seconds
 * or earlier through liftBanner. They share one container, which is created when first needed.
 */
import { addStyles, element } from '@/device/page';

const SHOWN_MS = 6000;

interface Shown {
  id: string;
  title: string;
  body: string;
}

/** Shows a notification over the page, for as long as a phone would show it. */
export function dropBanner({ id, title, body }: Shown, onTap: () => void): void {
  addStyles('phone-banner-styles', STYLES);
  // An inert container can't be tapped, as when the home screen has made the page behind it inert.
  // A new one is then added at the end of the body, so the banner stays usable.
  const live = document.querySelector('.phone-banners:not([inert])') ?? addPlaceForBanners();
  const banner = element('button', 'phone-banner');
  banner.type = 'button';
  banner.id = id;
  banner.append(element('small', '', 'Kelto · ahora'), element('strong', '', title));
  if (body) banner.append(element('span', '', body));
  banner.addEventListener('click', onTap);
  live.prepend(banner);
  // The timer holds the element and not its id, so it can't remove a later banner with the same
  // id. Removing a banner that is already gone does nothing.
  setTimeout(() => banner.remove(), SHOWN_MS);
}

export const liftBanner = (id: string) => document.getElementById(id)?.remove();

function addPlaceForBanners(): Element {
  const place = element('div', 'phone-banners');
  // With this role, screen readers announce new banners without taking the focus.
  place.setAttribute('role', 'status');
  document.body.append(place);
  return place;
}

/**
 * The container lets taps through to the page, and each banner takes them back for itself with
 * pointer-events: auto.
 */
const STYLES = `
.phone-banners {
  position: fixed; inset: 8px 8px auto; z-index: 2147483647; display: grid; gap: 8px;
  pointer-events: none;
}
.phone-banner {
  display: grid; gap: 2px; width: 100%; padding: 12px 16px; border: 0; border-radius: 20px;
  cursor: pointer; pointer-events: auto; text-align: start; overflow-wrap: anywhere;
  font: 400 14px/1.35 system-ui, sans-serif;
  background: #fff; background: light-dark(#fff, #1d2536);
  color: #3c4658; color: light-dark(#3c4658, #c6cfdf);
  box-shadow: 0 8px 28px rgb(0 0 0 / .3); animation: phone-banner-in .25s ease-out;
}
.phone-banner strong { color: #101828; color: light-dark(#101828, #f4f7fc); font-size: 15px; }
.phone-banner small { font-size: 12px; }
.phone-banner:focus-visible { outline: 3px solid #0b4fb8; }
@keyframes phone-banner-in { from { transform: translateY(-120%); } }
@media (prefers-reduced-motion: reduce) { .phone-banner { animation: none; } }
`;
