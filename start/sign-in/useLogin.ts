/*
 * Connects the driver's sign-in form to the session. Valid values go to signInWithPassword, while
 * invalid ones clear the sign-in's last error, which would otherwise hide the form's own message.
 * After a new sign-in the user is read from the service before the router picks a destination; an
 * existing session already brings its user.
 */
import { useRouter } from 'expo-router';
import { useForm } from 'react-hook-form';

import { read } from '@/core/api/read';
import { checkedBy, type Problems } from '@/core/forms/form';
import { driverDestination } from '@/core/session/accountRules';
import { askToEnableBiometrics } from '@/core/session/biometricOffer';
import { useSignIn } from '@/core/session/useSignIn';
import { systemAlert } from '@/device/system-alert';
import type { SessionUser } from '@/domain/session';

interface Credentials {
  credential: string;
  password: string;
}

function loginProblem({ credential, password }: Credentials): Problems<Credentials> {
  const problem = 'Ingresa tu correo o teléfono y una contraseña válida.';
  if (!credential.trim()) return { credential: problem };
  // The password's length counts spaces, since it is also sent untrimmed. It is looked at only
  // once the credential is filled in, so one field at most has a problem.
  return password.length < 6 ? { password: problem } : {};
}

export function useLogin() {
  const router = useRouter();
  const form = useForm({
    defaultValues: { credential: '', password: '' },
    ...checkedBy(loginProblem),
  });
  const { running, error, setError, biometrics, signInWithPassword, signInWithBiometrics } =
    useSignIn({
      onSignedIn: async () =>
        router.replace(driverDestination(await read<SessionUser>('/auth/me'))),
      onAlreadySignedIn: (user) => router.replace(driverDestination(user)),
      askToEnableBiometrics,
      showAlert: systemAlert.show,
    });

  const submit = form.handleSubmit(
    ({ credential, password }) =>
      signInWithPassword(
        { credential: credential.trim(), password, role: 'DRIVER' },
        'No pudimos iniciar sesión.',
      ),
    () => setError(''),
  );

  // With no errors this is undefined, and the message below becomes an empty string.
  const [problem] = Object.values(form.formState.errors);
  return {
    biometrics,
    form,
    /**
     * The sign-in's own error comes first: it is always newer than a problem that the form still
     * holds.
     */
    error: error || (problem?.message ?? ''),
    running,
    submit: () => void submit(),
    submitBiometric: signInWithBiometrics,
  };
}
