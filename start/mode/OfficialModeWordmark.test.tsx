import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { OfficialModeWordmark } from './OfficialModeWordmark';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const view = () => screen.getByLabelText('Kelto').type;
const wait = (ms: number) => act(() => jest.advanceTimersByTime(ms));

test('a picture that neither loads nor fails is replaced by the plain view', () => {
  render(<OfficialModeWordmark dark={false} />);
  const first = view();
  wait(1799);
  expect(view()).toBe(first);
  wait(1);
  expect(view()).toBe('Image');
});

test('a picture that has loaded stays', () => {
  render(<OfficialModeWordmark dark />);
  const first = view();
  fireEvent(screen.getByLabelText('Kelto'), 'load', { nativeEvent: { source: {} } });
  wait(5000);
  expect(view()).toBe(first);
  expect(first).not.toBe('Image');
});
