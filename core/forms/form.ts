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

/** The message for each wrong field. */
export type Problems<Values> = { [Name in keyof Values]?: string };

/**
 * Options for `useForm`: a pure function checks the whole form when it is submitted, and the first
 * wrong field on the screen is focused.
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

/** The control of a field: a text field, or a button that opens a choice. */
type Focusable = Pick<View, 'focus' | 'measureLayout'>;

/** Connects a control to a field of the form. A change clears the field's error. */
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
