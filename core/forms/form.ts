import { useContext } from 'react';
import {
  type FieldErrors,
  type FieldPath,
  type FieldPathValue,
  type FieldValues,
  type Resolver,
  useController,
  type UseFormReturn,
} from 'react-hook-form';
import type { View } from 'react-native';

import { RevealContext } from './FormScroll';

/** What is wrong with each field, as its user reads it; nothing for a field that is right. */
export type Problems<Values> = { [Name in keyof Values]?: string };

/**
 * For `useForm`: one pure function judges the whole form when it is submitted. The first wrong field
 * on the screen then takes the focus.
 */
export const checkedBy = <Values extends FieldValues>(
  problemsOf: (values: Values) => Problems<Values>,
): { reValidateMode: 'onSubmit'; resolver: Resolver<Values> } => ({
  reValidateMode: 'onSubmit',
  resolver(values) {
    const problems = Object.entries(problemsOf(values)).filter(([, message]) => message);
    if (problems.length === 0) return { values, errors: {} };
    const errors = problems.map(([name, message]) => [name, { type: 'rule', message }]);
    return { values: {}, errors: Object.fromEntries(errors) as FieldErrors<Values> };
  },
});

/** What can be wrong on the screen: a text field, or a button that opens a choice. */
type Focusable = Pick<View, 'focus' | 'measureLayout'>;

/** Binds a field of the form to what shows it. Its error goes as soon as somebody mends it. */
export function useField<Values extends FieldValues, Name extends FieldPath<Values>>(
  form: UseFormReturn<Values>,
  name: Name,
) {
  const { field, fieldState } = useController({ control: form.control, name });
  const reveal = useContext(RevealContext);
  return {
    value: field.value,
    error: fieldState.error?.message,
    onChange(value: FieldPathValue<Values, Name>) {
      field.onChange(value);
      form.clearErrors(name);
    },
    ref(shown: Focusable | null) {
      if (!shown) return;
      field.ref({
        focus() {
          shown.focus();
          reveal(shown);
        },
      });
    },
  };
}
