import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { createRef } from 'react';
import { StyleSheet, type TextInput } from 'react-native';

import { colors } from '@/core/theme/passengerTheme';

import { AuthField } from './AuthField';

const border = () => {
  // The row around the input.
  const row = screen.getByLabelText('Correo').parent?.parent?.parent;
  const { borderWidth, borderColor } = StyleSheet.flatten(row?.props.style) ?? {};
  return [borderWidth, borderColor];
};

test('the border shows the focus, but an error takes precedence', async () => {
  const input = createRef<TextInput>();
  const onFocus = jest.fn();
  const onBlur = jest.fn();
  const field = (error?: string) => (
    <AuthField
      ref={input}
      label="Correo"
      icon="mail-outline"
      error={error}
      onFocus={onFocus}
      onBlur={onBlur}
    />
  );
  render(field());
  await act(async () => undefined); // the icons' font arrives
  expect(border()).toEqual([1, colors.line]);
  fireEvent(screen.getByLabelText('Correo'), 'focus');
  expect(border()).toEqual([1.5, colors.teal]);
  screen.rerender(field('Revisa tu correo.'));
  expect(border()).toEqual([1.5, colors.danger]);
  fireEvent(screen.getByLabelText('Correo'), 'blur');
  expect(border()).toEqual([1, colors.danger]);
  expect([onFocus, onBlur].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  expect(input.current?.focus).toEqual(expect.any(Function));
});
