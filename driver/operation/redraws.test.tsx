import { act, screen, waitFor } from '@testing-library/react-native';
import { Profiler, type ReactNode } from 'react';

import { askAt, UNIT_ID, UNIT_PATH } from '@/testing/driverAtWork';
import { standAt, startDay } from '@/testing/driverDay';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { OperationScreen } from './OperationScreen';

// Leave out the map: it is the only component that renders again with each position.
jest.mock('./view/MapLayer', () => ({ MapLayer: () => null }));

const service = serviceInTests();
let drawings = 0;
const Counted = ({ children }: { children: ReactNode }) => (
  <Profiler id="screen" onRender={() => void (drawings += 1)}>
    {children}
  </Profiler>
);
const pause = (ms: number) => act(() => new Promise((resolve) => void setTimeout(resolve, ms)));

test('with twelve offers, a moving unit renders nothing again except the map', async () => {
  await startDay();
  for (let index = 0; index < 12; index += 1) askAt(service, `pasajera-${index}`, 30 + index);
  await openScreen('operation', OperationScreen, { params: { unitId: UNIT_ID }, Frame: Counted });
  await screen.findByRole('button', { name: 'Agregar al recorrido' });
  // The unit drives off, so its offers shrink to one row.
  await standAt(1, 9);
  await screen.findByRole('button', { name: 'Agregar' });
  // Nothing may render again between two refreshes.
  const looks = () => service.faults.calls(`${UNIT_PATH}/operation`);
  const before = looks();
  await waitFor(() => expect(looks()).toBeGreaterThan(before));
  await pause(700);

  drawings = 0;
  for (const index of [2, 3, 4, 5]) {
    await standAt(index, 9);
    await pause(600);
  }
  expect(drawings).toBe(0);
});
