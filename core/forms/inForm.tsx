import type { ComponentType, Ref } from 'react';
import type { FieldPath, FieldPathValue, FieldValues, UseFormReturn } from 'react-hook-form';
import type { TextInput } from 'react-native';

import { useField } from './form';

interface TextFieldProps {
  ref?: Ref<TextInput>;
  value?: string;
  error?: string;
  onChangeText?: (text: string) => void;
}

interface FormProps<Values extends FieldValues> {
  form: UseFormReturn<Values>;
  name: FieldPath<Values>;
  /** Turns the typed text into what the form stores. */
  clean?: (typed: string) => string;
  /** For screens that show the error elsewhere. */
  hidesError?: boolean;
}

/** Turns a text field into a form field, which gets its value and error from `form` and `name`. */
export function inForm<Props extends TextFieldProps>(Field: ComponentType<Props>) {
  return function FormField<Values extends FieldValues>({
    form,
    name,
    clean = (typed) => typed,
    hidesError = false,
    onChangeText,
    ...props
  }: FormProps<Values> & Omit<Props, 'ref' | 'value' | 'error'>) {
    const { ref, value, error, onChange } = useField(form, name);
    const field = {
      ...props,
      ref,
      value,
      error: hidesError ? undefined : error,
      onChangeText(text: string) {
        onChange(clean(text) as FieldPathValue<Values, FieldPath<Values>>);
        onChangeText?.(text);
      },
    };
    return <Field {...(field as unknown as Props)} />;
  };
}
