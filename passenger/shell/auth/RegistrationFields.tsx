import { useEffect, useRef, useState } from 'react';
import { Text, type TextInput, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { AuthField } from './AuthField';
import { FieldError } from './FieldError';
import { SAMPLE_EMAIL } from './formRules';
import { PasswordField } from './PasswordField';
import { type ErrorField, LONGEST_CITY } from './registrationRules';
import { DIALOG_GONE_MS, useFocusWhen } from './useFocusWhen';
import type { RegistrationState } from './useRegistration';

interface Props {
  registration: RegistrationState;
  onPickCity: () => void;
}

/** The first step: who the passenger is. */
export function RegistrationFields({ registration, onPickCity }: Props) {
  const { styles } = useThemed(sheet);
  const { form, errors, refusal, change, selectedState, isCityTyped } = registration;
  const [isPasswordShown, setIsPasswordShown] = useState(false);
  const inputs = useRef<Partial<Record<ErrorField, TextInput | null>>>({});

  const typedCity = useFocusWhen(isCityTyped && form.city === '', DIALOG_GONE_MS);

  // The form is longer than the screen: the button may be far from what is wrong.
  useEffect(() => {
    if (refusal) inputs.current[refusal.field]?.focus();
  }, [refusal]);

  const field = (name: ErrorField) => ({
    ref(input: TextInput | null) {
      inputs.current[name] = input;
    },
    error: errors[name],
  });
  const goOnTo = (next: ErrorField) =>
    ({
      returnKeyType: 'next',
      submitBehavior: 'submit',
      onSubmitEditing: () => inputs.current[next]?.focus(),
    }) as const;

  return (
    <>
      <AuthField
        {...goOnTo('email')}
        {...field('name')}
        label="Nombre completo"
        icon="person-outline"
        placeholder="Nombre y apellido"
        value={form.name}
        onChangeText={(text) => change('name', text)}
        autoCapitalize="words"
        autoComplete="name"
      />
      <AuthField
        {...goOnTo('phone')}
        {...field('email')}
        label="Correo electrónico"
        icon="mail-outline"
        placeholder={SAMPLE_EMAIL}
        value={form.email}
        onChangeText={(text) => change('email', text)}
        keyboardType="email-address"
        autoCapitalize="none"
        autoComplete="email"
        autoCorrect={false}
      />
      <AuthField
        {...goOnTo('password')}
        {...field('phone')}
        label="Teléfono"
        icon="call-outline"
        placeholder="0414 000 0000"
        value={form.phone}
        onChangeText={(text) => change('phone', text)}
        keyboardType="phone-pad"
        autoComplete="tel"
      />
      <View style={styles.cityBlock}>
        <CityBox
          city={form.city}
          state={selectedState}
          isWrong={!!errors.city && !isCityTyped}
          onPress={onPickCity}
        />
        {!isCityTyped && <FieldError text={errors.city} />}
      </View>
      {isCityTyped && (
        <AuthField
          label="Nombre de tu ciudad o localidad"
          icon="create-outline"
          placeholder="Escribe tu ciudad"
          error={errors.city}
          ref={(input) => {
            typedCity.current = input;
            inputs.current.city = input;
          }}
          value={form.city}
          onChangeText={(text) => change('city', text)}
          maxLength={LONGEST_CITY}
          autoCapitalize="words"
        />
      )}
      <AuthField
        {...goOnTo('password')}
        label="Código de invitación"
        icon="gift-outline"
        placeholder="Opcional"
        value={form.referralCode}
        onChangeText={registration.changeReferral}
        autoCapitalize="characters"
        autoCorrect={false}
      />
      <PasswordField
        {...goOnTo('confirmPassword')}
        {...field('password')}
        label="Contraseña"
        placeholder="Mínimo 6 caracteres"
        value={form.password}
        onChangeText={(text) => change('password', text)}
        autoComplete="new-password"
        isShown={isPasswordShown}
        onToggle={() => setIsPasswordShown(!isPasswordShown)}
      />
      <PasswordField
        {...field('confirmPassword')}
        label="Confirmar contraseña"
        icon="shield-checkmark-outline"
        placeholder="Repite tu contraseña"
        value={registration.repeated}
        onChangeText={registration.changeRepeated}
        autoComplete="new-password"
        isShown={isPasswordShown}
        returnKeyType="done"
        onSubmitEditing={registration.submit}
      />
    </>
  );
}

interface CityBoxProps {
  city: string;
  state: string;
  isWrong: boolean;
  onPress: () => void;
}

function CityBox({ city, state, isWrong, onPress }: CityBoxProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press
      accessibilityLabel="Elegir estado y ciudad de inicio"
      accessibilityValue={{ text: [city, state].filter(Boolean).join(', ') }}
      onPress={onPress}
      style={[styles.city, isWrong && styles.wrong]}
    >
      <Icon name="location-outline" size={21} color={colors.navyLight} />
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
