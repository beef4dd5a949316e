import { render, screen, waitFor } from '@testing-library/react-native';

import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import type { DriverReservation } from '@/domain/reservations';

import DriverHomeNotices from './DriverHomeNotices';

const shield = () => screen.queryByTestId('first-moment', { includeHiddenElements: true });

const RESERVATION = { id: 'r', scheduledAt: '2026-12-22T20:00:00Z' } as DriverReservation;
const DEBT = {
  blocked: false,
  title: 'Deuda',
  detail: '',
  payable: true,
  action: 'Pagar',
} as const;

test('the rows ignore touches when they appear, and again when the second one does', async () => {
  const notices = (reservation: DriverReservation | null, credit: typeof DEBT | null) => (
    <KeltoDriverThemeProvider>
      <DriverHomeNotices credit={credit} reservation={reservation} onCredit={jest.fn()} />
    </KeltoDriverThemeProvider>
  );
  const { rerender } = render(notices(null, null));
  expect(shield()).toBeNull();
  for (const credit of [null, DEBT]) {
    rerender(notices(RESERVATION, credit));
    expect(shield()).not.toBeNull();
    await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  }
});
