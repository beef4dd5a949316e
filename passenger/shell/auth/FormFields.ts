import { inForm } from '@/core/forms/inForm';

import { AuthField } from './AuthField';
import { CodeField } from './CodeField';
import { PasswordField } from './PasswordField';

/** The fields of the passenger's forms, bound to a form by `form` and `name`. */
export const FormField = inForm(AuthField);
export const FormPasswordField = inForm(PasswordField);
export const FormCodeField = inForm(CodeField);
