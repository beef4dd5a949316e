/*
 * Draws the driver's sign-in form and connects it to two hooks. One holds the typed values, the
 * running sign-in and its error, and offers the two ways to submit. The other follows focus,
 * layout and presses, and says when the page has to be compact. The component itself keeps only
 * whether the password can be read. Its own links lead to the choice of mode and to registration;
 * it contains no change of screen after a sign-in.
 */
import { Image } from 'expo-image';
import { useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useState } from 'react';
import {
  KeyboardAvoidingView,
  type LayoutChangeEvent,
  ScrollView,
  StyleSheet,
  Text,
  View,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { fonts } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { BiometricEntry } from '@/core/ui/BiometricEntry';
import { KELTO_SLOGAN } from '@/core/ui/brand';
import { Icon } from '@/core/ui/Icon';
import { LoginSocialLinks } from '@/core/ui/LoginSocialLinks';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { LoginFormField } from './LoginField';
import { PALETTES } from './palettes';
import { type Field, useFieldReveal } from './useFieldReveal';
import { useLogin } from './useLogin';

/**
 * Metro resolves this path while bundling, so it must stay a literal string.
 */
const LOGO = require('@/assets/logo.png');

// Larger text would cut off lines and push the form off the screen.
const LARGEST_LINE = 1.4;

/** "/login": the way into the driver mode. */
export function Login() {
  const { isDark } = useKeltoDriverTheme();
  // Colours the card only. The area above it is dark blue in both themes, which is why the status
  // bar is set to light text regardless of the theme.
  const p = PALETTES[isDark ? 'dark' : 'light'];
  // The top inset pads the page, and the bottom one is added to the card's own padding, so the
  // panel's colour reaches the edge of the screen. An inset of 34 gives 34 + 18 = 52.
  const insets = useSafeAreaInsets();
  // The link to the choice of mode replaces this screen, so going back doesn't return to it.
  // Registration is pushed on top, so going back leads to the form again.
  const router = useRouter();
  // The value of running is 'password', 'biometrics' or null. Unless it is null, both buttons are
  // disabled, so one way of signing in can't be started with a button while the other is under
  // way. The spinner appears only on the button whose sign-in is running.
  const login = useLogin();
  // Its pressProps belong on the submit button and the registration link. Touching them can take
  // the focus from a field; if the page went back to its full layout at that moment, the target
  // would move away under the finger and the press would be lost.
  const reveal = useFieldReveal();
  // When compact, the logo shrinks, and the slogan, social links, mode link, subtitle and
  // fingerprint button disappear. Fields, errors and the submit button stay, so signing in with a
  // password remains possible.
  const { isCompact } = reveal;
  const [isPasswordVisible, setIsPasswordVisible] = useState(false);

  // The props that both fields share. The name ties a field to its value in the form and to its
  // focus and position in the reveal hook, so it must be the same for all of them.
  const field = (name: Field) => ({
    form: login.form,
    name,
    palette: p,
    isFocused: reveal.focused === name,
    // React Native measures a layout relative to the parent. A field's position inside the card
    // isn't its position on the page, so the card reports its own layout as well.
    onLayout: (event: LayoutChangeEvent) => reveal.onFieldLayout(name, event),
    onFocus: () => reveal.onFocus(name),
    onBlur: () => reveal.onBlur(name),
    maxFontSizeMultiplier: LARGEST_LINE,
  });

  // The scroll view's own settings come after the spread ones and win over them. Taps must always
  // get through: otherwise the first tap on a button would only close the keyboard. Scrolling
  // doesn't close it either. Automatic insets are off because the surrounding view already makes
  // room for the keyboard, and both together would add the space twice. The keyboard's key leads
  // from the first field to the second, and from there submits.
  return (
    <KeyboardAvoidingView behavior="padding" style={styles.screen}>
      <StatusBar style="light" />
      <ScrollView
        {...reveal.scrollViewProps}
        keyboardShouldPersistTaps="always"
        keyboardDismissMode="none"
        automaticallyAdjustKeyboardInsets={false}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.page, { paddingTop: insets.top }]}
      >
        <View style={[styles.hero, isCompact ? styles.heroCompact : styles.heroFull]}>
          <Image
            source={LOGO}
            accessibilityLabel="Kelto"
            contentFit="contain"
            style={isCompact ? styles.logoCompact : styles.logo}
          />
          {!isCompact && (
            <Text maxFontSizeMultiplier={LARGEST_LINE} style={styles.slogan}>
              {KELTO_SLOGAN}
            </Text>
          )}
          {!isCompact && <LoginSocialLinks />}
          <Text maxFontSizeMultiplier={LARGEST_LINE} style={styles.mode}>
            MODO CONDUCTOR
          </Text>
          {!isCompact && (
            <Press
              accessibilityRole="link"
              onPress={() => router.replace('/mode')}
              style={styles.link}
            >
              <Text style={styles.switchText}>¿Quieres viajar? Cambiar a pasajero</Text>
            </Press>
          )}
        </View>

        <View
          onLayout={reveal.onCardLayout}
          style={[
            styles.card,
            isCompact && styles.cardCompact,
            { backgroundColor: p.panel, paddingBottom: insets.bottom + 18 },
          ]}
        >
          <Text
            accessibilityRole="header"
            maxFontSizeMultiplier={LARGEST_LINE}
            style={[styles.title, { color: p.text }]}
          >
            Inicia sesión en Kelto
          </Text>
          {!isCompact && (
            <Text style={[styles.subtitle, { color: p.muted }]}>
              Usa tu cuenta Kelto. Si todavía no eres conductor, podrás solicitar esa modalidad
              después de ingresar.
            </Text>
          )}
          {login.biometrics.enabled && !isCompact && (
            <BiometricEntry
              biometrics={login.biometrics}
              palette={p}
              isRunning={login.running === 'biometrics'}
              disabled={!login.biometrics.available || login.running !== null}
              onPress={() => void login.submitBiometric()}
            />
          )}

          <LoginFormField
            {...field('credential')}
            label="Correo o teléfono"
            icon="person-outline"
            autoComplete="username"
            keyboardType="email-address"
            returnKeyType="next"
            onSubmitEditing={() => login.form.setFocus('password')}
          />
          <LoginFormField
            {...field('password')}
            label="Contraseña"
            icon="lock-closed-outline"
            autoComplete="current-password"
            secureTextEntry={!isPasswordVisible}
            returnKeyType="done"
            onSubmitEditing={login.submit}
            rightAction={
              <Press
                accessibilityLabel={isPasswordVisible ? 'Ocultar contraseña' : 'Mostrar contraseña'}
                onPress={() => setIsPasswordVisible(!isPasswordVisible)}
                style={styles.eye}
              >
                <Icon
                  name={isPasswordVisible ? 'eye-off-outline' : 'eye-outline'}
                  size={21}
                  color={p.muted}
                />
              </Press>
            }
          />

          <View style={styles.feedback}>
            {login.error !== '' && (
              // Scroll to the error: with a large font, it may be far below the biometric button.
              <View {...ANNOUNCED_ERROR} onLayout={reveal.scrollToEnd} style={styles.problem}>
                <Icon name="alert-circle" size={17} color={p.error} />
                <Text
                  adjustsFontSizeToFit
                  maxFontSizeMultiplier={LARGEST_LINE}
                  numberOfLines={2}
                  style={[styles.error, { color: p.error }]}
                >
                  {login.error}
                </Text>
              </View>
            )}
          </View>

          <Press
            {...reveal.pressProps}
            accessibilityLabel="Entrar a Kelto"
            aria-busy={login.running === 'password'}
            disabled={login.running !== null}
            disabledOpacity={0.65}
            onPress={login.submit}
            style={[styles.submit, { backgroundColor: p.buttonBg }]}
          >
            {login.running === 'password' ? (
              <Spinner color={p.buttonText} />
            ) : (
              <Text
                maxFontSizeMultiplier={LARGEST_LINE}
                style={[styles.submitText, { color: p.buttonText }]}
              >
                Entrar a Kelto
              </Text>
            )}
          </Press>

          <View style={styles.register}>
            <Text style={[styles.registerText, { color: p.muted }]}>
              ¿Todavía no tienes una cuenta Kelto?
            </Text>
            <Press
              {...reveal.pressProps}
              accessibilityRole="link"
              onPress={() => router.push('/passenger/register')}
              style={styles.link}
            >
              <Text style={[styles.registerLink, { color: p.accent }]}>Crear cuenta</Text>
            </Press>
          </View>
        </View>
      </ScrollView>
    </KeyboardAvoidingView>
  );
}

const FINGER = 13;

/**
 * Colours that are the same in both themes stand here; the others come from the palette. The page
 * is at most 600 wide: on a screen of 800, 100 stay free on each side. Spare height goes to the
 * hero in the full layout and to the card in the compact one. The feedback row keeps 34 free, two
 * error lines of 17 at normal text size, so an error doesn't push the submit button down; its
 * negative margins reduce the gap of 12 around it to 7.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#071E46' },
  page: { flexGrow: 1, width: '100%', maxWidth: 600, alignSelf: 'center' },
  hero: { alignItems: 'center', justifyContent: 'center', paddingHorizontal: 20 },
  heroFull: { flexGrow: 1, gap: 12, paddingVertical: 20 },
  heroCompact: { gap: 4, paddingVertical: 10 },
  logo: { width: 196, height: 58 },
  logoCompact: { width: 126, height: 34 },
  slogan: { fontFamily: fonts.bold, fontSize: 15, textAlign: 'center', color: '#FFFFFF' },
  mode: {
    fontFamily: fonts.black,
    fontSize: 11,
    // Balances the spacing after the last letter, which would push the text to the left.
    paddingLeft: 3,
    letterSpacing: 3,
    color: '#B6F000',
  },
  // A larger touch area that doesn't change the layout.
  link: { paddingVertical: FINGER, marginVertical: -FINGER },
  switchText: {
    ...texts.label,
    textAlign: 'center',
    textDecorationLine: 'underline',
    color: '#FFFFFF',
  },
  card: {
    gap: 12,
    paddingHorizontal: 22,
    paddingTop: 24,
    borderTopLeftRadius: 30,
    borderTopRightRadius: 30,
  },
  cardCompact: { flexGrow: 1 },
  title: { fontFamily: fonts.black, fontSize: 22, lineHeight: 28 },
  subtitle: { marginTop: -6, ...texts.body, lineHeight: 19 },
  eye: { alignItems: 'center', justifyContent: 'center', width: 48, height: '100%' },
  feedback: { justifyContent: 'center', minHeight: 34, marginVertical: -5 },
  problem: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  error: { flex: 1, fontFamily: fonts.bold, fontSize: 12.5, lineHeight: 17 },
  submit: { alignItems: 'center', justifyContent: 'center', height: 54, borderRadius: 17 },
  submitText: { ...texts.section },
  register: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    columnGap: 6,
    minHeight: 30,
  },
  registerText: { ...texts.body, textAlign: 'center' },
  registerLink: { fontFamily: fonts.black, fontSize: 13 },
});
