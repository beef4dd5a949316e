import { act, render, screen, waitFor } from '@testing-library/react-native';

import { KeltoThemeProvider } from '@/passenger/kit/KeltoThemeProvider';
import { LiveRideContext } from '@/passenger/ride/live/rideContext';
import { openPlanner } from '@/testing/passengerPlan';
import { serviceInTests } from '@/testing/serviceInTests';

import { PlannerContext } from '../plannerContext';
import { Wizard } from './Wizard';

const service = serviceInTests();

test('a new step, and a button that now does something else, ignore a second tap', async () => {
  const { planTrip, actions, planner } = await openPlanner(service);
  await planTrip();
  actions.goToStep(1);
  render(
    <KeltoThemeProvider>
      <PlannerContext value={planner}>
        <LiveRideContext value={planner.live}>
          <Wizard above={null} />
        </LiveRideContext>
      </PlannerContext>
    </KeltoThemeProvider>,
  );
  const shields = () => screen.queryAllByTestId('first-moment', { includeHiddenElements: true });
  const untilRested = () => waitFor(() => expect(shields()).toHaveLength(0), { timeout: 2000 });
  await untilRested();
  for (const [step, label] of [
    [2, 'Continuar'],
    [4, 'Buscar Kelto'],
  ] as const) {
    act(() => actions.goToStep(step));
    screen.getByText(label);
    expect(shields()).toHaveLength(2);
    await untilRested();
  }
});
