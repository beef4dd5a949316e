import { Image } from 'expo-image';
import { useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useRef, useState } from 'react';
import { KeyboardAvoidingView, ScrollView, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { BiometricEntry } from '@/core/ui/BiometricEntry';
import { KELTO_SLOGAN } from '@/core/ui/brand';
import { Icon } from '@/core/ui/Icon';
import { LoginSocialLinks } from '@/core/ui/LoginSocialLinks';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { useReduceMotion } from '@/core/ui/useReduceMotion';
import { TextLink } from '@/passenger/kit/TextLink';

import { AuthButton } from './AuthButton';
import { AuthNotice } from './AuthNotice';
import { FormField, FormPasswordField } from './FormFields';
import { SAMPLE_EMAIL } from './formRules';
import { useLogin } from './useLogin';

const LOGO = require('@/assets/passenger/brand/kelto-logo.png');

/** "/passenger/login": the sign-in for passengers. */
export function Login() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const insets = useSafeAreaInsets();
  const login = useLogin();
  const [isPasswordShown, setIsPasswordShown] = useState(false);

  // Scroll to the error. On a short screen, it may be out of view after a press on the biometric
  // button.
  const page = useRef<ScrollView>(null);
  const { error } = login;
  const reduceMotion = useReduceMotion();
  useEffect(() => {
    if (error) page.current?.scrollToEnd({ animated: !reduceMotion });
  }, [error, reduceMotion]);

  return (
    <KeyboardAvoidingView behavior="padding" style={styles.screen}>
      {/* Only while in front: the registration above it uses the theme's status bar. */}
      {login.isInFront && <StatusBar style="light" />}
      <ScrollView
        ref={page}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[
          styles.page,
          { paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right },
        ]}
      >
        <View style={styles.hero}>
          <Image
            source={LOGO}
            accessibilityLabel="Kelto"
            contentFit="contain"
            style={styles.logo}
          />
          <Text style={styles.slogan}>{KELTO_SLOGAN}</Text>
          <LoginSocialLinks />
        </View>
        <Press accessibilityRole="link" onPress={() => router.replace('/mode')} style={styles.mode}>
          <Text style={styles.modeText}>¿Quieres conducir? Cambiar a conductor</Text>
        </Press>

        <View style={[styles.card, { paddingBottom: insets.bottom + 20 }]}>
          <View style={styles.heading}>
            <Text accessibilityRole="header" style={styles.title}>
              Inicia sesión
            </Text>
            <Text style={styles.subtitle}>Accede a tus viajes, saldo y seguimiento en vivo.</Text>
          </View>
          {login.biometrics.enabled && (
            <BiometricEntry
              biometrics={login.biometrics}
              palette={{
                ...colors,
                accent: colors.tealDark,
                secondaryBg: colors.sky,
                secondaryLine: colors.skyStrong,
              }}
              isRunning={login.running === 'biometrics'}
              disabled={!login.biometrics.available || login.running !== null}
              onPress={() => void login.signInWithBiometrics()}
            />
          )}
          <FormField
            form={login.form}
            name="credential"
            label="Correo o teléfono"
            icon="mail-outline"
            placeholder={`${SAMPLE_EMAIL} o 0414…`}
            autoCapitalize="none"
            autoComplete="username"
            autoCorrect={false}
            returnKeyType="next"
            submitBehavior="submit"
            onSubmitEditing={() => login.form.setFocus('password')}
          />
          <FormPasswordField
            form={login.form}
            name="password"
            label="Contraseña"
            placeholder="Escribe tu contraseña"
            autoComplete="current-password"
            returnKeyType="done"
            onSubmitEditing={login.submit}
            isShown={isPasswordShown}
            onToggle={() => setIsPasswordShown(!isPasswordShown)}
          />
          <TextLink
            label="¿Olvidaste tu contraseña?"
            onPress={login.openRecovery}
            style={styles.forgot}
          />
          <AuthNotice message={error} />
          <AuthButton
            label="Entrar a Kelto"
            loading={login.running === 'password'}
            disabled={login.running === 'biometrics'}
            onPress={login.submit}
          />
          <View style={styles.register}>
            <Text style={styles.registerText}>¿Todavía no tienes cuenta?</Text>
            <TextLink label="Regístrate" onPress={() => router.push('/passenger/register')} />
          </View>
          <View style={styles.security}>
            <Icon name="shield-checkmark-outline" size={16} color={colors.muted} />
            <Text style={styles.securityText}>
              La contraseña nunca se guarda. La sesión queda cifrada en este dispositivo.
            </Text>
          </View>
        </View>
      </ScrollView>
    </KeyboardAvoidingView>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  screen: { flex: 1, backgroundColor: c.brandNavy },
  page: { flexGrow: 1, width: '100%', maxWidth: 600, alignSelf: 'center' },
  hero: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    minHeight: 110,
    paddingHorizontal: 20,
    paddingTop: 12,
  },
  logo: { width: 210, height: 90 },
  slogan: { ...texts.label, textAlign: 'center', color: c.white },
  mode: { alignItems: 'center', paddingHorizontal: 20, paddingTop: 8, paddingBottom: 18 },
  modeText: { ...texts.label, textAlign: 'center', color: c.white },
  card: {
    flexGrow: 1,
    gap: 14,
    paddingHorizontal: 22,
    paddingTop: 24,
    borderTopLeftRadius: 26,
    borderTopRightRadius: 26,
    backgroundColor: c.surface,
  },
  heading: { gap: 3 },
  title: { fontFamily: fonts.black, fontSize: 24, color: c.text },
  subtitle: { ...texts.body, lineHeight: 19, color: c.muted },
  forgot: { alignSelf: 'flex-end' },
  register: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    columnGap: 6,
  },
  registerText: {
    ...texts.body,
    textAlign: 'center',
    color: c.muted,
  },
  security: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 7 },
  securityText: {
    flexShrink: 1,
    fontFamily: fonts.medium,
    fontSize: 11,
    lineHeight: 16,
    color: c.muted,
  },
}));
