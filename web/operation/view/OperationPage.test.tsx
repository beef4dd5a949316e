import { act, fireEvent, screen } from 'expo-router/testing-library';

import type { JourneyCandidate } from '@/domain/journeys';
import { readJourney } from '@/driver/journey/readJourney';
import { serviceInTests } from '@/testing/serviceInTests';
import { AT_WORK, openWebOperation } from '@/testing/webOperation';

import { AlertStrip } from './AlertStrip';
import { Dialogs } from './Dialogs';
import { JourneyPanel } from './JourneyPanel';

serviceInTests();
afterEach(() => jest.useRealTimers());

const { fix } = AT_WORK;
const place = { label: 'Plaza', lat: 9.75, lng: -63.17, status: 'PENDING' as const };
const JOURNEY = { id: 'recorrido', status: 'ACTIVE' as const };
const pickup = { ...place, id: 'subida', requestId: 'Luis', type: 'PICKUP' as const };

test('a forgotten drop-off leads to its button, unless a next stop needs the room', async () => {
  const dropoffVerification = { reportedAt: null, suggestedAt: fix.capturedAt };
  const ana = {
    id: 'Ana',
    requestId: 'Ana',
    passengerName: 'Ana',
    status: 'BOARDED' as const,
    request: { quickTarget: { flexibleDropoff: true, dropoffVerification } },
  };
  const dropoff = { ...place, id: 'bajada', requestId: 'Ana', type: 'DROPOFF' as const };
  const stops = [{ ...dropoff, flexibleDropoff: true }];
  const journey = { ...JOURNEY, passengers: [ana], stops };
  const show = await openWebOperation(
    <>
      <AlertStrip />
      <Dialogs />
    </>,
  );
  await show({ ...AT_WORK, journey: readJourney({ ...journey, stops: [...stops, pickup] }) });
  expect(screen.queryByText(/Ana/)).toBeNull();
  await show({ journey: readJourney(journey) });
  fireEvent.press(screen.getByRole('button', { name: 'Aviso de bajada · Ana' }));
  await screen.findByRole('button', { name: 'Ya bajó' });
});

test('the next stop comes back in sight once the unit drives, but not in place of a request', async () => {
  const appear = jest.fn();
  const show = await openWebOperation(<JourneyPanel onAppear={appear} />);
  await show({ ...AT_WORK, journey: readJourney({ ...JOURNEY, stops: [pickup] }) });
  const layout = { x: 0, y: 300, width: 300, height: 100 };
  fireEvent(screen.getByText('PRÓXIMA RECOGIDA'), 'layout', { nativeEvent: { layout } });
  appear.mockClear();
  jest.useFakeTimers();
  const request = {
    requestId: 'Rosa',
    partySize: 1,
    pickupEtaMinutes: 2,
    pickup: place,
    dropoff: place,
  } as unknown as JourneyCandidate;
  const drive = async (speed: number) => {
    await show({ fix: { ...fix, speed } });
    await act(async () => jest.advanceTimersByTime(2000));
  };
  await show({ candidates: [request] });
  await drive(9);
  await drive(9);
  expect(appear).not.toHaveBeenCalled();
  await show({ candidates: [] });
  // In slow traffic, the unit soon stops again.
  await drive(9);
  await drive(0);
  await drive(9);
  expect(appear).not.toHaveBeenCalled();
  await drive(9);
  expect(appear).toHaveBeenCalledWith(layout);
});
