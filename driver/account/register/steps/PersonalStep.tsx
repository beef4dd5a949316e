/*
 * Shows the personal step: the account's data to read, then the profile photo and the fields to
 * complete. Typed fields are bound to the form through `field`, while the date, state and city
 * come from pickers that are opened here. The state must be chosen before the city, since the list
 * of cities depends on it. As in the other steps, the component itself keeps only which picker is
 * open.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { citiesForState, VENEZUELA_STATES } from '@/domain/venezuelanPlaces';

import { displayDate } from '../dates';
import { Field, FieldLabel, Intro, SelectField } from '../fields';
import { KeltoDateCalendar } from '../KeltoDateCalendar';
import { KeltoLocationPicker } from '../KeltoLocationPicker';
import { AccountAvatar, PhotoCard } from '../PhotoCard';
import type { ApplicationFormState } from '../useApplicationForm';

/**
 * Takes the state whole, because it needs many of its members and `state.photo` and `state.choose`
 * read more clearly that way.
 */
export function PersonalStep(state: ApplicationFormState) {
  const { styles, colors } = useThemed(sheet);
  const { form, field, accountPhoto } = state;
  // The name of the open picker, or null. A single value rules out two pickers at once.
  const [picker, setPicker] = useState<'birthDate' | 'state' | 'city' | null>(null);
  const close = () => setPicker(null);
  // Name, e-mail and phone are plain text, since the form only shows them. An account photo
  // changes the subtitle of the photo card and is passed on as its existing picture, because a new
  // one is then optional. The city field stays disabled until there is a state. When `isCityTyped`
  // is set, a text field appears below it that edits the same `city`, so both show the same text.
  // The emergency contact is the only field without a rule in `stepProblem`.
  return (
    <>
      <Intro
        icon="person-outline"
        title="Tu cuenta Kelto"
        text="No necesitas crear otra cuenta. Usaremos tu identidad y datos de acceso actuales."
      />
      <Card style={styles.account}>
        <View style={styles.avatar}>
          <AccountAvatar uri={accountPhoto} />
        </View>
        <View style={styles.words}>
          <Text numberOfLines={1} style={styles.name}>
            {form.name}
          </Text>
          <Text numberOfLines={1} style={styles.note}>
            {form.email}
          </Text>
          <Text style={styles.note}>{form.phone}</Text>
        </View>
        <Icon name="shield-checkmark" size={22} color={colors.green} />
      </Card>
      <PhotoCard
        title="Foto de perfil"
        subtitle={
          accountPhoto
            ? 'Tu foto de Kelto; puedes actualizarla aquí'
            : 'Debe verse claramente tu rostro'
        }
        existingUri={accountPhoto}
        {...state.photo('PROFILE_PHOTO')}
      />
      <Field
        icon="card-outline"
        placeholder="Documento de identidad"
        autoCapitalize="characters"
        {...field('documentId')}
      />
      <SelectField
        icon="calendar-outline"
        label="Fecha de nacimiento *"
        placeholder="Elegir en el calendario"
        value={displayDate(form.birthDate)}
        onPress={() => setPicker('birthDate')}
      />
      <SelectField
        icon="map-outline"
        label="Estado *"
        placeholder="Seleccionar estado"
        value={form.state}
        onPress={() => setPicker('state')}
      />
      <SelectField
        icon="location-outline"
        label="Ciudad *"
        placeholder={form.state ? 'Seleccionar ciudad' : 'Primero elige un estado'}
        value={form.city}
        disabled={!form.state}
        onPress={() => setPicker('city')}
      />
      {state.isCityTyped && (
        <Field
          icon="create-outline"
          placeholder="Escribe tu ciudad *"
          autoCapitalize="words"
          {...field('city')}
        />
      )}
      <FieldLabel text="DIRECCIÓN DE RESIDENCIA *" />
      <Field
        icon="home-outline"
        placeholder="Sector, calle, número de casa y referencia"
        {...field('address')}
      />
      <Field
        icon="call-outline"
        placeholder="Contacto de emergencia (opcional)"
        keyboardType="phone-pad"
        {...field('emergencyPhone')}
      />

      {picker === 'birthDate' && (
        <KeltoDateCalendar
          title="Fecha de nacimiento"
          kind="birthDate"
          value={form.birthDate}
          onClose={close}
          onSelect={(birthDate) => {
            // Receives the date from the calendar and stores it as it comes. `displayDate`
            // converts it for the field only, so the form never holds the displayed text.
            state.choose({ birthDate });
            close();
          }}
        />
      )}
      {picker === 'state' && (
        <KeltoLocationPicker
          title="Selecciona tu estado"
          items={VENEZUELA_STATES}
          selected={form.state}
          allowOther={false}
          onClose={close}
          onSelect={(name) => {
            // The state has its own function instead of the general `choose`. A null name becomes
            // "", which `stepProblem` refuses, as it accepts only names from the list. That is
            // also why this picker doesn't allow others.
            state.chooseState(name ?? '');
            close();
          }}
        />
      )}
      {picker === 'city' && (
        <KeltoLocationPicker
          title={`Ciudades de ${form.state}`}
          items={citiesForState(form.state)}
          selected={form.city}
          allowOther
          onClose={close}
          onSelect={(name) => {
            // Here the name is passed on unchanged, even if it is null, so `chooseCity` has to
            // handle that case. Other cities are allowed because the list may lack the applicant's
            // own.
            state.chooseCity(name);
            close();
          }}
        />
      )}
    </>
  );
}

/**
 * The hidden overflow clips the picture to the avatar's rounded corners. The words take the
 * remaining width and may shrink, so a long name or e-mail is cut to one line and the shield icon
 * keeps its place.
 */
const sheet = createThemedStyleSheet((c) => ({
  account: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 13 },
  avatar: {
    width: 54,
    height: 54,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 18,
    backgroundColor: c.softBlue,
  },
  words: { flex: 1, minWidth: 0, gap: 1 },
  name: { ...texts.section, color: c.text },
  note: { ...texts.body, color: c.muted },
}));
