import { keyboard } from '@/device/keyboard';

test.each([
  ['leaves a text field', 'input', false],
  ['doesn’t take the focus from a button that a key has pressed', 'button', true],
])('closing the keyboard %s', (_name, kind, keepsFocus) => {
  const element = document.body.appendChild(document.createElement(kind));
  element.focus();
  keyboard.dismiss();
  expect(document.activeElement === element).toBe(keepsFocus);
  element.remove();
});
