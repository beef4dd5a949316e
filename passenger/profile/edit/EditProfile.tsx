import { Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import { KeltoScreenLoader } from '@/passenger/kit/loaders/KeltoScreenLoader';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { InlineNotice, SectionHeader } from '@/passenger/kit/pageKit';
import { Screen } from '@/passenger/kit/Screen';
import { useWordRoom } from '@/passenger/kit/useWordRoom';
import { AuthField } from '@/passenger/shell/auth/AuthField';

import { FailedPage } from '../kit/FailedPage';
import type { ProfileForm } from './profileForm';
import { useEditProfile } from './useEditProfile';

/** The width that "AAAA-MM-DD" needs with its icon. */
const DATE_WIDTH = 148;

export function EditProfile() {
  const { styles } = useThemed(sheet);
  const half = [styles.half, useWordRoom(DATE_WIDTH)];
  const { query, form, type, busy, error, submit } = useEditProfile();
  const field = (name: keyof ProfileForm) => ({
    value: form[name],
    onChangeText: (text: string) => type({ [name]: text }),
  });

  if (isWaiting(query)) {
    return (
      <KeltoScreenLoader
        eyebrow="TU CUENTA"
        title="Editar perfil"
        subtitle="Cargando tus datos personales"
        icon="create-outline"
        variant="form"
      />
    );
  }
  if (!query.data) return <FailedPage error={query.error} refetch={query.refetch} />;
  return (
    <Screen avoidsKeyboard>
      <OfflineBar />
      <ProfilePageHeader title="Editar perfil" subtitle="Identidad, contacto y seguridad" />
      <SectionHeader title="Datos personales" />
      <View style={styles.fields}>
        <AuthField
          {...field('name')}
          icon="person-outline"
          label="Nombre completo"
          autoCapitalize="words"
          autoComplete="name"
        />
        <View style={styles.pair}>
          <AuthField
            {...field('documentId')}
            icon="id-card-outline"
            label="Documento"
            autoCapitalize="characters"
            containerStyle={half}
          />
          <AuthField
            {...field('birthDate')}
            icon="calendar-outline"
            label="Nacimiento"
            placeholder="AAAA-MM-DD"
            keyboardType="numbers-and-punctuation"
            containerStyle={half}
          />
        </View>
      </View>
      <SectionHeader title="Contacto" />
      <View style={styles.fields}>
        <AuthField
          {...field('email')}
          icon="mail-outline"
          label="Correo electrónico"
          keyboardType="email-address"
          autoCapitalize="none"
          autoComplete="email"
        />
        <AuthField
          {...field('phone')}
          icon="call-outline"
          label="Teléfono principal"
          keyboardType="phone-pad"
          autoComplete="tel"
        />
        <AuthField
          {...field('emergencyPhone')}
          icon="medical-outline"
          label="Teléfono de emergencia"
          placeholder="Opcional"
          keyboardType="phone-pad"
        />
      </View>
      <SectionHeader title="Ubicación" />
      <View style={styles.fields}>
        <AuthField
          {...field('city')}
          icon="location-outline"
          label="Ciudad"
          autoCapitalize="words"
        />
        <AuthField
          {...field('address')}
          icon="home-outline"
          label="Dirección de referencia"
          placeholder="Opcional"
          autoCapitalize="sentences"
          multiline
          inputStyle={styles.tall}
        />
        <InlineNotice
          icon="lock-closed-outline"
          text={
            'Tus datos personales no se muestran a conductores ni a otros pasajeros.\n' +
            'Durante un viaje, tu conductor ve tu nombre y tu foto, y puede llamarte.'
          }
        />
        {!!error && (
          <Text {...ANNOUNCED_ERROR} style={styles.error}>
            {error}
          </Text>
        )}
        <Button
          large
          icon="checkmark"
          label={busy ? 'Guardando…' : 'Guardar cambios'}
          waiting={busy}
          disabled={busy}
          onPress={submit}
        />
      </View>
    </Screen>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fields: { gap: 13 },
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  half: { flex: 1 },
  tall: { minHeight: 92, paddingVertical: 14, textAlignVertical: 'top' },
  error: { ...texts.label, color: c.danger },
}));
