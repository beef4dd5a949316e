import { act, type ReactNode } from 'react';

import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';

import { showKeltoConfirm } from './dialogs';
import { KeltoModalProvider } from './KeltoModalProvider';
import { LegalConsentModal } from './LegalConsentModal';
import { loadLegalDocument } from './legalDocument';

/** What only a browser's modal shows: who has the keyboard, and a page that still slides away. */

interface Root {
  render(page: ReactNode): void;
  unmount(): void;
}
const { createRoot } = jest.requireActual<{ createRoot(place: Element): Root }>('react-dom/client');

// The test's browser has neither fonts nor settings of its own.
jest.mock('@expo/vector-icons/Ionicons', () => () => null);
const matchMedia = () => Object.assign(new EventTarget(), { matches: false });
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, matchMedia });

jest.mock('./legalDocument');
jest.mocked(loadLegalDocument).mockImplementation(async (type) => ({
  type,
  version: '1',
  sha256: 'ab',
  text: 'Los términos.',
}));

let root: Root;

beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
afterEach(() => act(async () => root.unmount()));

const show = (page: ReactNode) =>
  act(async () => root.render(<KeltoDriverThemeProvider>{page}</KeltoDriverThemeProvider>));

test('the keyboard starts on the button that changes nothing', async () => {
  await show(<KeltoModalProvider>{null}</KeltoModalProvider>);
  await act(async () => void showKeltoConfirm({ title: '¿Salir?', destructive: true }));
  expect(document.activeElement?.textContent).toBe('Cancelar');
});

test('terms opened again while the last page slides away are not ticked yet', async () => {
  const terms = (visible: boolean) => (
    <LegalConsentModal visible={visible} type="DRIVER_TERMS" onClose={noop} onAccept={noop} />
  );
  const tick = () => document.querySelector<HTMLElement>('[role=checkbox]');
  await show(terms(true));
  await act(async () => tick()?.click());
  expect(tick()?.getAttribute('aria-checked')).toBe('true');

  await show(terms(false));
  expect(document.body.textContent).toContain('Los términos.');
  await show(terms(true));
  expect(tick()?.getAttribute('aria-checked')).toBe('false');
});

const noop = async () => undefined;
