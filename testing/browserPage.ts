/*
 * Gives each test a new React root in its own div, which show renders into.
 */
import { act, type ReactNode } from 'react';

/** Shows a page in the browser of the tests, which lacks `matchMedia` and `ResizeObserver`. */

interface Root {
  render(page: ReactNode): void;
  unmount(): void;
}
const { createRoot } = jest.requireActual<{ createRoot(place: Element): Root }>('react-dom/client');

class ResizeObserver {
  observe() {}
  unobserve() {}
  disconnect() {}
}
/**
 * Every query gets the answer false, and nothing here dispatches a change event.
 */
const matchMedia = () => Object.assign(new EventTarget(), { matches: false });
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, matchMedia, ResizeObserver });

let root: Root;
beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
// Unmounting inside act runs the effects' cleanups before the next test starts.
afterEach(() => act(async () => root.unmount()));

export const show = (page: ReactNode) => act(async () => root.render(page));
