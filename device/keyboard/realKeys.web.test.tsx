import '@/device/keyboard';
import { act, type ReactNode } from 'react';
import { Pressable, type Role } from 'react-native';

interface Root {
  render(page: ReactNode): void;
  unmount(): void;
}
const { createRoot } = jest.requireActual<{ createRoot(place: Element): Root }>('react-dom/client');
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });

test.each<[Role, string]>([
  ['link', 'Enter'],
  ['checkbox', 'Enter'],
  ['checkbox', ' '],
  ['tab', ' '],
  ['switch', ' '],
])('a %s is pressed once by the key "%s"', async (role, key) => {
  const onPress = jest.fn();
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  await act(async () => root.render(<Pressable role={role} onPress={onPress} />));
  const target = document.querySelector(`[role=${role}]`)!;
  for (const type of ['keydown', 'keyup']) {
    await act(async () => {
      target.dispatchEvent(new KeyboardEvent(type, { key, bubbles: true, cancelable: true }));
    });
  }
  expect(onPress).toHaveBeenCalledTimes(1);
  await act(async () => root.unmount());
});
