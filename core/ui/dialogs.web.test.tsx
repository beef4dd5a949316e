import { act, type ReactNode } from 'react';

import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { show as showPage } from '@/testing/browserPage';

import { showKeltoConfirm } from './dialogs';
import { KeltoModalProvider } from './KeltoModalProvider';
import { LegalConsentModal } from './LegalConsentModal';
import { loadLegalDocument } from './legalDocument';

/**
 * Only the browser build shows where the focus is in a modal, and a page that is still sliding away
 * behind it.
 */

// Icons wait for a font that never comes.
jest.mock('@/core/ui/Icon', () => ({ Icon: () => null }));

jest.mock('./legalDocument');
jest.mocked(loadLegalDocument).mockImplementation(async (type) => ({
  type,
  title: 'Términos',
  version: '1',
  sha256: 'ab',
  text: 'Los términos.',
}));

const show = (page: ReactNode) =>
  showPage(<KeltoDriverThemeProvider>{page}</KeltoDriverThemeProvider>);

test('the focus starts on the button that changes nothing', async () => {
  await show(<KeltoModalProvider>{null}</KeltoModalProvider>);
  await act(async () => void showKeltoConfirm({ title: '¿Salir?', destructive: true }));
  expect(document.activeElement?.textContent).toBe('Cancelar');
});

test('terms that are opened again while the last page slides away are not ticked yet', async () => {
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

test('a question is shown above the sheet that asks it', async () => {
  const terms = <LegalConsentModal visible type="DRIVER_TERMS" onClose={noop} onAccept={noop} />;
  await show(<KeltoModalProvider>{null}</KeltoModalProvider>);
  await show(<KeltoModalProvider>{terms}</KeltoModalProvider>);
  await act(async () => void showKeltoConfirm({ title: '¿Salir?' }));
  expect(document.body.textContent).toMatch(/Los términos\..*¿Salir\?/s);
});

const noop = async () => undefined;
