import { useNavigation } from 'expo-router';
import { useState } from 'react';

import { insist } from '@/core/api/insist';
import { useAction } from '@/core/tools/useAction';
import { useWayBack } from '@/core/tools/useWayBack';
import type { ClientProfile } from '@/domain/passengers';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';
import { useClientProfile } from '@/passenger/kit/passengerProfile';

import { useProfileChange } from '../kit/useProfileChange';
import { bodyOf, formOf, problemOf, type ProfileForm } from './profileForm';

export function useEditProfile() {
  const screen = useNavigation();
  const goBack = useWayBack('/passenger/(tabs)/profile');
  const query = useClientProfile();
  const loaded = formOf(query.data ?? {});
  // Only the fields that were edited. A newer profile from the service still fills the rest.
  const [edits, setEdits] = useState<Partial<ProfileForm>>({});
  const form = { ...loaded, ...edits };
  const { busy, error, run } = useAction();
  const beginChange = useProfileChange();

  function submit() {
    const problem = problemOf(form, loaded);
    if (problem) {
      KeltoAlert.alert(...problem);
      return;
    }
    void run(async () => {
      const keep = beginChange();
      const saved = await insist<ClientProfile>('/client/profile', bodyOf(form, loaded), {
        method: 'PUT',
      });
      await keep(saved);
      setEdits((now) => withoutSent(now, form));
      KeltoAlert.alert('Perfil actualizado', 'Tus datos quedaron guardados.', [
        // Don't navigate if the passenger has left this screen meanwhile.
        { text: 'Listo', onPress: () => screen.isFocused() && goBack() },
      ]);
    });
  }

  return {
    query,
    form,
    type: (patch: Partial<ProfileForm>) => setEdits((now) => ({ ...now, ...patch })),
    busy,
    error,
    submit,
  };
}

/**
 * Drops the edits that were sent. Those made while the form was being sent still have to be saved.
 */
const withoutSent = (edits: Partial<ProfileForm>, sent: ProfileForm): Partial<ProfileForm> =>
  Object.fromEntries(
    Object.entries(edits).filter(([field, text]) => sent[field as keyof ProfileForm] !== text),
  );
