import { Image } from 'expo-image';
import { useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useRef, useState } from 'react';
import {
  KeyboardAvoidingView,
  Pressable,
  ScrollView,
  Text,
  type TextInput,
  View,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { colors, createThemedStyleSheet, fonts } from '@/core/theme/passengerTheme';
import { KELTO_SLOGAN } from '@/core/ui/brand';
import { Icon } from '@/core/ui/Icon';
import { LoginSocialLinks } from '@/core/ui/LoginSocialLinks';

import { useKeltoTheme } from '../KeltoThemeProvider';
import { AuthButton } from './AuthButton';
import { AuthField } from './AuthField';
import { AuthNotice } from './AuthNotice';
import { BiometricEntry } from './BiometricEntry';
import { SAMPLE_EMAIL } from './formRules';
import { PasswordToggle } from './PasswordToggle';
import { useLogin } from './useLogin';

const LOGO = require('@/assets/passenger/brand/kelto-logo.png');

/** "/passenger/login": the way into the passenger mode. */
export function Login() {
  useKeltoTheme(); // drawn anew when the theme changes
  const router = useRouter();
  const insets = useSafeAreaInsets();
  const login = useLogin();
  const [isPasswordShown, setIsPasswordShown] = useState(false);
  const passwordInput = useRef<TextInput>(null);

  return (
    <KeyboardAvoidingView behavior="padding" style={styles.screen}>
      {/* The registration, which opens above, needs the theme's own status bar. */}
      {login.isInFront && <StatusBar style="light" />}
      <ScrollView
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
        <Pressable
          accessibilityRole="link"
          onPress={() => router.replace('/mode')}
          style={({ pressed }) => [styles.mode, pressed && styles.pressed]}
        >
          <Text style={styles.modeText}>¿Quieres conducir? Cambiar a conductor</Text>
        </Pressable>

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
              isRunning={login.running === 'biometrics'}
              disabled={!login.biometrics.available || login.running !== null}
              onPress={() => void login.signInWithBiometrics()}
            />
          )}
          <AuthField
            label="Correo o teléfono"
            icon="mail-outline"
            placeholder={`${SAMPLE_EMAIL} o 0414…`}
            error={login.errors.credential}
            value={login.credential}
            onChangeText={login.changeCredential}
            autoCapitalize="none"
            autoComplete="username"
            autoCorrect={false}
            returnKeyType="next"
            submitBehavior="submit"
            onSubmitEditing={() => passwordInput.current?.focus()}
          />
          <AuthField
            ref={passwordInput}
            label="Contraseña"
            icon="lock-closed-outline"
            placeholder="Escribe tu contraseña"
            error={login.errors.password}
            value={login.password}
            onChangeText={login.changePassword}
            secureTextEntry={!isPasswordShown}
            autoCapitalize="none"
            autoComplete="current-password"
            autoCorrect={false}
            returnKeyType="done"
            onSubmitEditing={login.submit}
            rightAction={
              <PasswordToggle
                isShown={isPasswordShown}
                onToggle={() => setIsPasswordShown(!isPasswordShown)}
              />
            }
          />
          <Pressable
            accessibilityRole="link"
            hitSlop={8}
            onPress={login.openRecovery}
            style={({ pressed }) => [styles.forgot, pressed && styles.pressed]}
          >
            <Text style={styles.link}>¿Olvidaste tu contraseña?</Text>
          </Pressable>
          <AuthNotice message={login.error} />
          <AuthButton
            label="Entrar a Kelto"
            loading={login.running === 'password'}
            disabled={login.running === 'biometrics'}
            onPress={login.submit}
          />
          <View style={styles.register}>
            <Text style={styles.registerText}>¿Todavía no tienes cuenta?</Text>
            <Pressable
              accessibilityRole="link"
              hitSlop={8}
              onPress={() => router.push('/passenger/register')}
              style={({ pressed }) => pressed && styles.pressed}
            >
              <Text style={styles.link}>Regístrate</Text>
            </Pressable>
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

const styles = createThemedStyleSheet((c) => ({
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
  slogan: { fontFamily: fonts.bold, fontSize: 13, textAlign: 'center', color: c.white },
  mode: { alignItems: 'center', paddingHorizontal: 20, paddingTop: 8, paddingBottom: 18 },
  modeText: { fontFamily: fonts.bold, fontSize: 13, textAlign: 'center', color: c.white },
  pressed: { opacity: 0.7 },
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
  subtitle: { fontFamily: fonts.medium, fontSize: 13, lineHeight: 19, color: c.muted },
  forgot: { alignSelf: 'flex-end' },
  link: { fontFamily: fonts.bold, fontSize: 13, color: c.blueText },
  register: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    columnGap: 6,
  },
  registerText: { fontFamily: fonts.medium, fontSize: 13, color: c.muted },
  security: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 7 },
  securityText: {
    flexShrink: 1,
    fontFamily: fonts.medium,
    fontSize: 11,
    lineHeight: 16,
    color: c.muted,
  },
}));
