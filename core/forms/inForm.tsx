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
  /** What the form keeps of the typed text. */
  clean?: (typed: string) => string;
  /** The screen says itself what is wrong. */
  hidesError?: boolean;
}

/** A text field of any look, which takes its value and its error from a form. */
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
