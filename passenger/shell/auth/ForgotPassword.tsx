import { useRef, useState } from 'react';
import { type TextInput, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';

import { AuthButton } from './AuthButton';
import { AuthField } from './AuthField';
import { AuthNotice } from './AuthNotice';
import { AuthCard, AuthHeading, AuthPage, BackButton } from './AuthPage';
import { CodeField } from './CodeField';
import { SAMPLE_EMAIL } from './formRules';
import { PasswordField } from './PasswordField';
import { useFocusWhen } from './useFocusWhen';
import { useForgotPassword } from './useForgotPassword';

/** "/passenger/forgot": a new password, with a mailed code. */
export function Forgot() {
  const { styles, colors } = useThemed(sheet);
  const recovery = useForgotPassword();
  const [isPasswordShown, setIsPasswordShown] = useState(false);
  const passwordInput = useRef<TextInput>(null);
  const isReset = recovery.step === 'reset';
  const codeInput = useFocusWhen(isReset);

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
        <AuthField
          label="Correo electrónico"
          icon="mail-outline"
          placeholder={SAMPLE_EMAIL}
          value={recovery.email}
          onChangeText={recovery.changeEmail}
          editable={!isReset}
          keyboardType="email-address"
          autoCapitalize="none"
          autoComplete="email"
          autoCorrect={false}
          returnKeyType={isReset ? 'next' : 'send'}
          onSubmitEditing={isReset ? () => codeInput.current?.focus() : recovery.submit}
        />
        {isReset && (
          <>
            <CodeField
              ref={codeInput}
              label="Código de seis dígitos"
              value={recovery.code}
              onChangeText={recovery.changeCode}
              returnKeyType="next"
              submitBehavior="submit"
              onSubmitEditing={() => passwordInput.current?.focus()}
            />
            <PasswordField
              ref={passwordInput}
              label="Nueva contraseña"
              placeholder="Mínimo 6 caracteres"
              value={recovery.password}
              onChangeText={recovery.changePassword}
              autoComplete="new-password"
              returnKeyType="done"
              onSubmitEditing={recovery.submit}
              isShown={isPasswordShown}
              onToggle={() => setIsPasswordShown(!isPasswordShown)}
            />
          </>
        )}
        {recovery.error || !isReset ? (
          <AuthNotice message={recovery.error} />
        ) : (
          <AuthNotice
            tone="info"
            message="Si el correo está registrado, recibirás un código para recuperar tu acceso."
          />
        )}
        <AuthButton
          label={isReset ? 'Cambiar contraseña' : 'Enviar código'}
          icon={isReset ? 'checkmark' : 'mail-outline'}
          loading={recovery.busy}
          onPress={recovery.submit}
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
