import { type Ref, useState } from 'react';
import { Text, View } from 'react-native';

import { useField } from '@/core/forms/form';
import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { AuthField } from './AuthField';
import { FieldError } from './FieldError';
import { FormField, FormPasswordField } from './FormFields';
import { SAMPLE_EMAIL } from './formRules';
import {
  EMPTY_REGISTRATION,
  invitationCode,
  LONGEST_CITY,
  type RegistrationForm,
} from './registrationRules';
import { DIALOG_GONE_MS, useFocusWhen } from './useFocusWhen';
import type { RegistrationState } from './useRegistration';

interface Props {
  registration: RegistrationState;
  onPickCity: () => void;
}

/** The first step: the passenger's details. */
export function RegistrationFields({ registration, onPickCity }: Props) {
  const { dataForm: form, clearNotice, submit } = registration;
  const [isPasswordShown, setIsPasswordShown] = useState(false);

  // Asking for a new code leads back here if a field is invalid. Focus the first such field.
  useFocusWhen(true, () => {
    const names = Object.keys(EMPTY_REGISTRATION) as (keyof RegistrationForm)[];
    const wrong = names.find((name) => form.getFieldState(name).invalid);
    if (wrong) form.setFocus(wrong);
  });

  const fieldBefore = (next: keyof RegistrationForm) =>
    ({
      form,
      onChangeText: clearNotice,
      returnKeyType: 'next',
      submitBehavior: 'submit',
      onSubmitEditing: () => form.setFocus(next),
    }) as const;

  return (
    <>
      <FormField
        {...fieldBefore('email')}
        name="name"
        label="Nombre completo"
        icon="person-outline"
        placeholder="Nombre y apellido"
        autoCapitalize="words"
        autoComplete="name"
      />
      <FormField
        {...fieldBefore('phone')}
        name="email"
        label="Correo electrónico"
        icon="mail-outline"
        placeholder={SAMPLE_EMAIL}
        keyboardType="email-address"
        autoCapitalize="none"
        autoComplete="email"
        autoCorrect={false}
      />
      <FormField
        {...fieldBefore('password')}
        name="phone"
        label="Teléfono"
        icon="call-outline"
        placeholder="0414 000 0000"
        keyboardType="phone-pad"
        autoComplete="tel"
      />
      <CityField registration={registration} onPick={onPickCity} />
      <FormField
        {...fieldBefore('password')}
        name="referralCode"
        clean={invitationCode}
        label="Código de invitación"
        icon="gift-outline"
        placeholder="Opcional"
        autoCapitalize="characters"
        autoCorrect={false}
      />
      <FormPasswordField
        {...fieldBefore('confirmPassword')}
        name="password"
        label="Contraseña"
        placeholder="Mínimo 6 caracteres"
        autoComplete="new-password"
        isShown={isPasswordShown}
        onToggle={() => setIsPasswordShown(!isPasswordShown)}
      />
      <FormPasswordField
        form={form}
        name="confirmPassword"
        label="Confirmar contraseña"
        icon="shield-checkmark-outline"
        placeholder="Repite tu contraseña"
        autoComplete="new-password"
        isShown={isPasswordShown}
        returnKeyType="done"
        onSubmitEditing={submit}
      />
    </>
  );
}

/** The city, chosen from a list or typed in if it isn't there. */
function CityField({
  registration,
  onPick,
}: {
  registration: RegistrationState;
  onPick: () => void;
}) {
  const { styles } = useThemed(sheet);
  const { dataForm: form, selectedState, isCityTyped, clearNotice } = registration;
  const city = useField(form, 'city');
  useFocusWhen(isCityTyped && city.value === '', () => form.setFocus('city'), DIALOG_GONE_MS);
  return (
    <>
      <View style={styles.cityBlock}>
        <CityBox
          ref={isCityTyped ? undefined : city.ref}
          city={city.value}
          state={selectedState}
          isWrong={!!city.error && !isCityTyped}
          onPress={onPick}
        />
        {!isCityTyped && <FieldError text={city.error} />}
      </View>
      {isCityTyped && (
        <AuthField
          ref={city.ref}
          label="Nombre de tu ciudad o localidad"
          icon="create-outline"
          placeholder="Escribe tu ciudad"
          error={city.error}
          value={city.value}
          onChangeText={(text) => {
            city.onChange(text);
            clearNotice();
          }}
          maxLength={LONGEST_CITY}
          autoCapitalize="words"
        />
      )}
    </>
  );
}

interface CityBoxProps {
  ref?: Ref<View>;
  city: string;
  state: string;
  isWrong: boolean;
  onPress: () => void;
}

function CityBox({ ref, city, state, isWrong, onPress }: CityBoxProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press
      ref={ref}
      accessibilityLabel="Elegir estado y ciudad de inicio"
      accessibilityValue={{ text: [city, state].filter(Boolean).join(', ') }}
      onPress={onPress}
      style={[styles.city, isWrong && styles.wrong]}
    >
      <Icon name="location-outline" size={21} color={colors.blueText} />
      <View style={styles.cityTexts}>
        <Text style={styles.caption}>CIUDAD DE INICIO *</Text>
        <Text style={[styles.cityName, !city && styles.noCity]}>
          {city || 'Selecciona tu ciudad'}
        </Text>
        {!!state && <Text style={styles.state}>{state}</Text>}
      </View>
      <Icon name="chevron-down" size={19} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  cityBlock: { gap: 6 },
  city: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 64,
    paddingHorizontal: 13,
    paddingVertical: 10,
    borderWidth: 1,
    borderRadius: radius.md,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  wrong: { borderColor: c.danger },
  cityTexts: { flex: 1, gap: 1 },
  caption: { ...texts.eyebrow, color: c.muted },
  cityName: { fontFamily: fonts.bold, fontSize: 15, color: c.text },
  noCity: { fontFamily: fonts.regular, color: c.muted },
  state: { ...texts.note, color: c.muted },
}));
