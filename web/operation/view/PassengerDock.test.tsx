import { screen } from 'expo-router/testing-library';

import { readJourney } from '@/driver/journey/readJourney';
import { serviceInTests } from '@/testing/serviceInTests';
import { openWebOperation } from '@/testing/webOperation';

import { PassengerDock } from './PassengerDock';

serviceInTests();

test('the driver sees who has reported getting off, and who may have got off', async () => {
  const show = await openWebOperation(<PassengerDock />);
  const at = '2026-01-01T12:00:00Z';
  const aboard = (id: string, reportedAt: string | null, suggestedAt: string | null) => ({
    id,
    requestId: id,
    passengerName: id,
    status: 'BOARDED' as const,
    request: { quickTarget: { dropoffVerification: { reportedAt, suggestedAt } } },
  });
  const passengers = [aboard('Ana', at, at), aboard('Luis', null, at), aboard('Rosa', null, null)];
  await show({ journey: readJourney({ id: 'recorrido', status: 'ACTIVE', passengers }) });
  const labels = screen.getAllByRole('button').map((tile) => tile.props.accessibilityLabel);
  expect(labels).toEqual([
    expect.stringMatching(/^Ana.*, Avisó que bajó$/),
    expect.stringMatching(/^Luis.*, ¿Ya bajó\?$/),
    expect.not.stringContaining('baj'),
  ]);
});
