import { act, screen, waitFor } from '@testing-library/react-native';
import { Profiler, type ReactNode } from 'react';

import { askAt, UNIT_ID, UNIT_PATH } from '@/testing/driverAtWork';
import { standAt, startDay } from '@/testing/driverDay';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { OperationScreen } from './OperationScreen';

// The map is left out: it is the one piece that a new position draws anew.
jest.mock('./view/MapLayer', () => ({ MapLayer: () => null }));

const service = serviceInTests();
let drawings = 0;
const Counted = ({ children }: { children: ReactNode }) => (
  <Profiler id="screen" onRender={() => void (drawings += 1)}>
    {children}
  </Profiler>
);
const pause = (ms: number) => act(() => new Promise((resolve) => void setTimeout(resolve, ms)));

test('a moving unit with twelve offers draws nothing anew but the map', async () => {
  await startDay();
  for (let index = 0; index < 12; index += 1) askAt(service, `pasajera-${index}`, 30 + index);
  await openScreen('operation', OperationScreen, { params: { unitId: UNIT_ID }, Frame: Counted });
  await screen.findByRole('button', { name: 'Agregar al recorrido' });
  // The unit drives off: its offers are one line now.
  await standAt(1, 9);
  await screen.findByRole('button', { name: 'Agregar' });
  // What happens between two looks at the service must not draw anything anew.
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
