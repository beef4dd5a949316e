import { fireEvent, screen, waitFor } from 'expo-router/testing-library';
import { useState } from 'react';
import { Text } from 'react-native';

import type { Ride } from '@/backend/rides/ride';
import { completeRide } from '@/backend/rides/rides';
import { boardPassenger } from '@/backend/rides/rides';
import { acceptKeltoJourneyCandidate } from '@/driver/journey/journeyInterface';
import { askAt, goToWork, UNIT_ID } from '@/testing/driverAtWork';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { DriverUnpaidReports } from './DriverUnpaidReports';

const service = serviceInTests();
const onReported = jest.fn();
let canAct = true;
let ride: Ride;

function Tools() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Text onPress={() => setOpen(true)}>Abrir</Text>
      <DriverUnpaidReports
        open={open}
        canAct={canAct}
        onClose={() => setOpen(false)}
        onReported={onReported}
      />
    </>
  );
}

beforeEach(async () => {
  canAct = true;
  onReported.mockReset();
  await goToWork();
  ride = askAt(service, 'pasajera', 12, { paymentMethod: 'CASH' });
  await acceptKeltoJourneyCandidate(UNIT_ID, ride.id);
  boardPassenger(service.world, ride);
  completeRide(service.world, ride);
});

const press = (text: string) => fireEvent.press(screen.getByText(text));

test('an unpaid trip is reported only once, even if the first attempt fails', async () => {
  await openScreen('operation', Tools);
  press('Abrir');
  fireEvent.press((await screen.findAllByText('Reportar pago pendiente'))[0]!);
  fireEvent.changeText(screen.getByLabelText('¿Qué ocurrió?'), 'Se bajó sin pagar.');
  service.faults.next(/ride-payment-incidents\/./, { status: 500, message: 'Hoy no.' });
  press('Enviar reporte');
  await screen.findByText('Hoy no.');
  press('Enviar reporte');
  await screen.findByText('Reporte registrado');
  press('Ver caso de soporte');
  const [ticket] = service.world.ticketsOfAccount('cuenta-mixta').slice(-1);
  expect(onReported).toHaveBeenCalledWith(ticket?.id);

  press('Abrir');
  fireEvent.press(await screen.findByText('Reporte registrado · Ver soporte'));
  expect(onReported).toHaveBeenCalledTimes(2);
  expect(onReported).toHaveBeenLastCalledWith(ticket?.id);
});

test('late cash can be confirmed in the list, even if the answer is lost', async () => {
  await openScreen('operation', Tools);
  press('Abrir');
  fireEvent.press(await screen.findByText('Confirmar que recibí el pago'));
  service.faults.next(/\/confirm$/, { lostAnswer: true });
  press('Sí, recibí el pago');
  // The list returns with one trip fewer: only an older one is left, which wasn't paid in cash.
  await screen.findByText('Reportar pago pendiente');
  expect(ride.paymentStatus).toBe('PAID');
});

test('while driving, the driver can read the list but not report anything', async () => {
  canAct = false;
  await openScreen('operation', Tools);
  press('Abrir');
  fireEvent.press((await screen.findAllByText('Reportar pago pendiente'))[0]!);
  await waitFor(() => expect(screen.queryByText('Enviar reporte')).not.toBeOnTheScreen());
  screen.getByText('Detente en un lugar seguro para enviar un reporte.');
});
