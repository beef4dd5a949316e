import { useState } from 'react';
import { View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';

import { AuthButton } from './AuthButton';
import { AuthNotice } from './AuthNotice';
import { AuthCard, AuthHeading, AuthPage, BackButton } from './AuthPage';
import { FormCodeField, FormField, FormPasswordField } from './FormFields';
import { codeDigits, SAMPLE_EMAIL } from './formRules';
import { useFocusWhen } from './useFocusWhen';
import { useForgotPassword } from './useForgotPassword';

/** "/passenger/forgot": sets a new password with a code from an e-mail. */
export function Forgot() {
  const { styles, colors } = useThemed(sheet);
  const { step, busy, form, error, clearError, submit } = useForgotPassword();
  const [isPasswordShown, setIsPasswordShown] = useState(false);
  const isReset = step === 'reset';
  useFocusWhen(isReset, () => form.setFocus('code'));
  // Errors are shown above the button, not under the fields.
  const field = { form, hidesError: true, onChangeText: clearError };

  return (
    <AuthPage>
      <BackButton />
      <View style={styles.picture}>
        <Icon name="key-outline" size={32} color={colors.tealDark} />
      </View>
      <AuthHeading
        title="Recuperar acceso"
        subtitle={
          isReset
            ? 'Escribe el código recibido y define tu nueva contraseña.'
            : 'Te enviaremos un código para crear una contraseña nueva.'
        }
      />

      <AuthCard>
        <FormField
          {...field}
          name="email"
          label="Correo electrónico"
          icon="mail-outline"
          placeholder={SAMPLE_EMAIL}
          editable={!isReset}
          keyboardType="email-address"
          autoCapitalize="none"
          autoComplete="email"
          autoCorrect={false}
          returnKeyType={isReset ? 'next' : 'send'}
          onSubmitEditing={isReset ? () => form.setFocus('code') : submit}
        />
        {isReset && (
          <>
            <FormCodeField
              {...field}
              name="code"
              clean={codeDigits}
              label="Código de seis dígitos"
              returnKeyType="next"
              submitBehavior="submit"
              onSubmitEditing={() => form.setFocus('password')}
            />
            <FormPasswordField
              {...field}
              name="password"
              label="Nueva contraseña"
              placeholder="Mínimo 6 caracteres"
              autoComplete="new-password"
              returnKeyType="done"
              onSubmitEditing={submit}
              isShown={isPasswordShown}
              onToggle={() => setIsPasswordShown(!isPasswordShown)}
            />
          </>
        )}
        {error || !isReset ? (
          <AuthNotice message={error} />
        ) : (
          <AuthNotice
            tone="info"
            message="Si el correo está registrado, recibirás un código para recuperar tu acceso."
          />
        )}
        <AuthButton
          label={isReset ? 'Cambiar contraseña' : 'Enviar código'}
          icon={isReset ? 'checkmark' : 'mail-outline'}
          loading={busy}
          onPress={submit}
        />
      </AuthCard>
    </AuthPage>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  picture: {
    width: 66,
    height: 66,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: c.sky,
  },
}));
