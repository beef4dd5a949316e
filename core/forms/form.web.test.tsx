/*
 * Renders a form of three fields in a browser page, submits it with a button and follows the focus
 * and the messages through the DOM. `inForm` joins each input to the form, `checkedBy` supplies
 * the rules, and `sent` records the data of a submit that passes them. `type` and `press` wrap
 * their events in `act`, so React has rendered the result before the next expectation.
 */
import { act } from 'react';
import { useForm } from 'react-hook-form';
import { Button, Text, TextInput, type TextInputProps } from 'react-native';

import { show } from '@/testing/browserPage';

import { checkedBy } from './form';
import { inForm } from './inForm';

const Field = inForm(({ error, ...input }: TextInputProps & { error?: string }) => (
  <>
    <TextInput {...input} />
    <Text>{error}</Text>
  </>
));

const sent = jest.fn();

function Application() {
  // The colour comes first among the rules but last on the screen, so focus on the plate shows
  // that the order of the problems doesn't decide.
  const form = useForm({
    defaultValues: { name: 'Ana', plate: '', colour: '' },
    ...checkedBy(({ plate, colour }: Record<'name' | 'plate' | 'colour', string>) => ({
      colour: colour ? undefined : '¿Color?',
      plate: plate ? undefined : '¿Placa?',
    })),
  });
  return (
    <>
      <Field form={form} name="name" testID="name" />
      <Field form={form} name="plate" testID="plate" clean={(text) => text.toUpperCase()} />
      <Field form={form} name="colour" testID="colour" />
      <Button title="Enviar" onPress={() => void form.handleSubmit((data) => sent(data))()} />
    </>
  );
}

const input = (id: string) => document.querySelector<HTMLInputElement>(`[data-testid=${id}]`)!;
const press = () => act(async () => document.querySelector<HTMLElement>('[role=button]')!.click());

async function type(id: string, text: string) {
  // React puts its own `value` property on the element to remember what it last saw. The
  // prototype's setter bypasses it, so the input event counts as a change.
  const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!;
  await act(async () => {
    set!.call(input(id), text);
    input(id).dispatchEvent(new Event('input', { bubbles: true }));
  });
}

test('the first wrong field gets the focus, and its error disappears when it is changed', async () => {
  await show(<Application />);
  await press();
  expect(document.activeElement).toBe(input('plate'));
  expect(document.body.textContent).toContain('¿Placa?');

  await type('plate', 'a');
  expect(document.body.textContent).not.toContain('¿Placa?');
  expect(document.body.textContent).toContain('¿Color?');
  await press();
  expect(document.activeElement).toBe(input('colour'));
  expect(sent).not.toHaveBeenCalled();

  await type('colour', 'Azul');
  await press();
  expect(sent).toHaveBeenCalledWith({ name: 'Ana', plate: 'A', colour: 'Azul' });
});
