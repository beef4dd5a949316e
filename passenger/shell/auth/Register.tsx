import { Image } from 'expo-image';
import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { LegalConsentModal } from '@/core/ui/LegalConsentModal';
import { TextLink } from '@/passenger/kit/TextLink';

import { AuthButton } from './AuthButton';
import { AuthNotice } from './AuthNotice';
import { AuthCard, AuthHeading, AuthPage, BACK_BUTTON_SIZE, BackButton } from './AuthPage';
import { FormCodeField } from './FormFields';
import { codeDigits } from './formRules';
import { LegalBlock } from './LegalBlock';
import { RegistrationCityPicker } from './RegistrationCityPicker';
import { RegistrationFields } from './RegistrationFields';
import { StepIndicator } from './StepIndicator';
import { useFocusWhen } from './useFocusWhen';
import { type RegistrationState, useRegistration } from './useRegistration';

const MARK = require('@/assets/passenger/brand/kelto-mark.png');

/**
 * "/passenger/register": registers a passenger. First comes the form, then the code from the
 * e-mail.
 */
export function Register() {
  const { styles } = useThemed(sheet);
  const registration = useRegistration();
  const { step, busy, isAccepted, setConsent, clearNotice } = registration;
  const [dialog, setDialog] = useState<'city' | 'terms' | null>(null);
  const isCode = step === 'code';

  function pressBox() {
    if (isAccepted) {
      setConsent(null);
    } else {
      clearNotice();
      setDialog('terms');
    }
  }

  return (
    <AuthPage>
      <View style={styles.bar}>
        <BackButton />
        <View style={styles.brand}>
          <Image source={MARK} aria-hidden style={styles.mark} />
          <Text style={styles.brandName}>Kelto</Text>
        </View>
        <View style={styles.balance} />
      </View>
      <StepIndicator step={step} />
      <AuthHeading
        title={isCode ? 'Verifica tu correo' : 'Crea tu cuenta'}
        subtitle={
          isCode
            ? `Escribe el código enviado a ${registration.email}.`
            : 'Regístrate para solicitar viajes compartidos, ganar beneficios y seguir tu vehículo en vivo.'
        }
      />

      <AuthCard>
        {isCode ? (
          <CodeStep registration={registration} />
        ) : (
          <RegistrationFields registration={registration} onPickCity={() => setDialog('city')} />
        )}
        <AuthNotice
          message={registration.notice}
          tone={registration.isNoticeBad ? 'error' : 'info'}
        />
        <AuthButton
          label={isCode ? 'Verificar y entrar' : 'Enviar código'}
          icon={isCode ? 'checkmark' : 'mail-outline'}
          loading={busy}
          onPress={registration.submit}
        />
        {isCode && (
          <TextLink
            kind="button"
            style={styles.action}
            icon="refresh"
            label="Reenviar código"
            disabled={busy}
            onPress={registration.resend}
          />
        )}
      </AuthCard>

      {!isCode && (
        <LegalBlock
          isAccepted={isAccepted}
          disabled={busy}
          onPressBox={pressBox}
          onRead={() => setDialog('terms')}
          onOpenPage={(url, name) => void registration.openPublicPage(url, name)}
        />
      )}
      <LegalConsentModal
        visible={dialog === 'terms'}
        type="PASSENGER_TERMS"
        onClose={() => setDialog(null)}
        onAccept={async (consent) => {
          setConsent(consent);
          clearNotice();
          setDialog(null);
        }}
      />
      <RegistrationCityPicker
        visible={dialog === 'city'}
        selectedState={registration.selectedState}
        selectedCity={registration.dataForm.getValues('city')}
        onClose={() => setDialog(null)}
        onSelect={(state, city, isTyped) => {
          registration.chooseCity(state, city, isTyped);
          setDialog(null);
        }}
      />
    </AuthPage>
  );
}

function CodeStep({ registration }: { registration: RegistrationState }) {
  const { styles, colors } = useThemed(sheet);
  const { codeForm } = registration;
  useFocusWhen(true, () => codeForm.setFocus('code'));
  return (
    <>
      <View style={styles.picture}>
        <Icon name="mail-unread-outline" size={44} color={colors.tealDark} />
      </View>
      <FormCodeField
        form={codeForm}
        name="code"
        clean={codeDigits}
        label="Código de verificación"
        returnKeyType="done"
        onSubmitEditing={registration.submit}
      />
      <TextLink
        kind="button"
        style={styles.action}
        icon="create-outline"
        label="Cambiar correo o datos"
        disabled={registration.busy}
        onPress={registration.changeData}
      />
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  bar: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  balance: { width: BACK_BUTTON_SIZE },
  brand: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  mark: { width: 28, height: 28 },
  brandName: { fontFamily: fonts.black, fontSize: 18, color: c.text },
  picture: {
    alignSelf: 'center',
    width: 84,
    height: 84,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 28,
    backgroundColor: c.sky,
  },
  action: { alignSelf: 'center' },
}));
