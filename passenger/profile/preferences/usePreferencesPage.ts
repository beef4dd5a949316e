import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';

import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { keepAnswer } from '@/core/data/keepAnswer';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAuth } from '@/core/session/AuthProvider';
import { useAction } from '@/core/tools/useAction';
import { useSame } from '@/core/tools/useSame';
import { appState } from '@/device/app-state';
import { links } from '@/device/links';
import type { PassengerPreferences } from '@/domain/passengers';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';
import { type PreferencesAnswer, withDefaults } from '@/passenger/shell/notifications/preferences';
import {
  getPushPermissionStatus,
  syncPushRegistration,
} from '@/passenger/shell/notifications/pushRegistration';

import { isChanged, type Permission, savedMessage, switched } from './preferenceRules';

const PATH = '/client/preferences';

export const openSettings = () => void links.openSettings().catch(() => undefined);

export function usePreferencesPage() {
  const { user } = useAuth();
  const cache = useQueryClient();
  const query = useScreenQuery({
    queryKey: passengerKeys.preferences,
    queryFn: () => read<PreferencesAnswer>(PATH),
  });
  const saved = useSame(withDefaults(query.data));
  const [edit, setEdit] = useState({ of: saved, preferences: saved });
  // Newer preferences from the service replace changes that weren't saved here.
  if (edit.of !== saved) setEdit({ of: saved, preferences: saved });
  const { preferences } = edit;

  const [permission, setPermission] = useState<Permission>('checking');
  useEffect(() => {
    const look = () => void getPushPermissionStatus().then(setPermission);
    look();
    // The permission may have been changed in the phone's settings meanwhile.
    return appState.subscribe((activity) => activity === 'active' && look());
  }, []);

  const { busy, error, run } = useAction();
  const save = () =>
    run(async () => {
      const keep = keepAnswer<PreferencesAnswer>(cache, passengerKeys.preferences);
      const answer = await insist<PreferencesAnswer>(PATH, preferences, { method: 'PUT' });
      const now = withDefaults(answer?.preferences ? answer : { preferences });
      keep(() => ({ preferences: now }));
      void cache.invalidateQueries({ queryKey: passengerKeys.profile });
      const push = user?.id ? await syncPushRegistration({ userId: user.id, ...now }) : null;
      if (push) setPermission(await getPushPermissionStatus());
      tellSaved(now, push?.status === 'denied');
    });

  return {
    query,
    preferences,
    change: (flag: keyof PassengerPreferences, isOn: boolean) =>
      setEdit({ of: saved, preferences: switched(preferences, flag, isOn) }),
    isChanged: isChanged(preferences, saved),
    permission,
    busy,
    error,
    save: () => void save(),
  };
}

function tellSaved(saved: PassengerPreferences, isBlocked: boolean) {
  const title = 'Preferencias guardadas';
  if (!saved.alerts || !isBlocked) {
    KeltoAlert.alert(title, savedMessage(saved));
    return;
  }
  KeltoAlert.alert(
    title,
    'Las alertas están activadas en Kelto, pero el teléfono tiene las notificaciones bloqueadas. Puedes habilitarlas desde Ajustes.',
    [
      { text: 'Ahora no', style: 'cancel' },
      { text: 'Abrir Ajustes', onPress: openSettings },
    ],
  );
}
