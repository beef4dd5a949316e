import { useEffect, useEffectEvent, useState } from 'react';

import { useAuth } from '@/core/session/AuthProvider';
import { choosePicture, interruptedChoice } from '@/core/tools/chosenPicture';
import { messageOf, useAction } from '@/core/tools/useAction';
import {
  type DialogAction,
  showKeltoActions,
  showKeltoAlert,
  showKeltoConfirm,
} from '@/core/ui/dialogs';
import { haptics } from '@/device/haptics';
import { pictures } from '@/device/pictures';
import type { PictureSource } from '@/device/pictures/types';
import type { DriverProfile } from '@/driver/home/driverProfile';

import { driverPhotoUrl } from './photoAddress';
import { removeProfilePhoto, uploadProfilePhoto } from './profilePhoto';

interface Options {
  driver: DriverProfile | null;
  /** The unit is at work. The photo can't be removed, since passengers look for the driver. */
  active: boolean;
  onUpdated: () => Promise<unknown>;
  onSharedAvatarUpdated: (address: string | null) => Promise<unknown>;
}

const REFUSED = {
  camera: {
    message: 'Permite el acceso a la cámara para tomar tu foto.',
    icon: 'camera-outline',
  },
  library: {
    message: 'Permite el acceso a tus fotos para elegir una imagen.',
    icon: 'images-outline',
  },
} as const;

/** The driver's photo as it is shown, and the menu that changes it. */
export function useProfilePhoto({ driver, active, onUpdated, onSharedAvatarUpdated }: Options) {
  const { user } = useAuth();
  const { busy, run } = useAction();
  // The address of a photo that has just been uploaded, as long as the record has a photo.
  const [verified, setVerified] = useState('');
  const stored = driverPhotoUrl(driver);
  if (verified && !stored && !busy) setVerified('');
  const address = verified || stored;

  async function upload(from: PictureSource) {
    try {
      const { granted } = await pictures.requestPermission(from);
      if (!granted) {
        return await showKeltoAlert({
          title: 'Permiso necesario',
          tone: 'warning',
          ...REFUSED[from],
        });
      }
      const uri = await choosePicture({ accountId: user?.id, purpose: 'driver' }, from);
      return uri === null ? undefined : await take(uri);
    } catch (failure) {
      return tellFailure(failure);
    }
  }

  async function take(uri: string) {
    try {
      const photo = await uploadProfilePhoto(uri, stored);
      setVerified(photo.freshAddress);
      await onSharedAvatarUpdated(photo.address);
      await onUpdated();
      haptics.success();
      return await showKeltoAlert(photo.isMirrored ? SAVED : SAVED_FOR_DRIVER);
    } catch (failure) {
      setVerified('');
      // The photo may have arrived nevertheless.
      void onUpdated();
      return tellFailure(failure);
    }
  }

  const tellFailure = (failure: unknown) =>
    showKeltoAlert({
      title: 'No pudimos actualizar tu foto',
      message: messageOf(failure),
      tone: 'danger',
    });

  const takeInterrupted = useEffectEvent(async () => {
    try {
      const uri = await interruptedChoice({ accountId: user?.id, purpose: 'driver' });
      if (uri !== null) await run(() => take(uri));
    } catch (failure) {
      await tellFailure(failure);
    }
  });
  useEffect(() => void takeInterrupted(), []);

  async function remove() {
    if (active) {
      return showKeltoAlert({
        title: 'Jornada activa',
        message: 'Finaliza la jornada antes de eliminar tu foto de perfil.',
        tone: 'warning',
        icon: 'car-sport-outline',
      });
    }
    const isSure = await showKeltoConfirm({
      title: 'Eliminar foto de perfil',
      message:
        'La foto se quitará tanto de Pasajero como de Conductor. Se mostrará la inicial de tu nombre.',
      confirmText: 'Eliminar foto',
      cancelText: 'Conservar',
      destructive: true,
      icon: 'trash-outline',
    });
    return isSure && run(removeConfirmed);
  }

  async function removeConfirmed() {
    try {
      const isMirrored = await removeProfilePhoto();
      setVerified('');
      await onSharedAvatarUpdated(null);
      await onUpdated();
      await showKeltoAlert(isMirrored ? REMOVED : REMOVED_FOR_DRIVER);
    } catch (failure) {
      void onUpdated();
      await showKeltoAlert({
        title: 'No pudimos eliminar tu foto',
        message: messageOf(failure),
        tone: 'danger',
      });
    }
  }

  async function openMenu() {
    if (busy) return;
    const choice = await showKeltoActions({
      title: 'Foto de perfil',
      message: 'Elige cómo quieres actualizarla.',
      icon: 'camera-outline',
      actions: address && !active ? [...TAKE, REMOVE, CANCEL] : [...TAKE, CANCEL],
    });
    if (choice === 'camera' || choice === 'library') await run(() => upload(choice));
    if (choice === 'remove') await remove();
  }

  return { address, busy, openMenu };
}

const TAKE: DialogAction[] = [
  { id: 'camera', text: 'Tomar foto', icon: 'camera-outline', role: 'primary' },
  { id: 'library', text: 'Elegir de galería', icon: 'images-outline', role: 'secondary' },
];
const REMOVE: DialogAction = {
  id: 'remove',
  text: 'Eliminar foto',
  icon: 'trash-outline',
  role: 'danger',
};
const CANCEL: DialogAction = {
  id: 'cancel',
  text: 'Cancelar',
  icon: 'close-outline',
  role: 'secondary',
};

const DONE = { tone: 'success', icon: 'checkmark-circle-outline' } as const;
const HALF_DONE = { tone: 'warning', icon: 'alert-circle-outline' } as const;
const SAVED = {
  ...DONE,
  title: 'Foto guardada',
  message: 'Tu foto esta sincronizada en Pasajero y Conductor.',
};
const SAVED_FOR_DRIVER = {
  ...HALF_DONE,
  title: 'Foto guardada en Conductor',
  message: 'Para sincronizarla permanentemente con Pasajero hay que actualizar la API.',
};
const REMOVED = {
  ...DONE,
  title: 'Foto eliminada',
  message: 'La foto compartida se quito de ambos modos.',
};
const REMOVED_FOR_DRIVER = {
  ...HALF_DONE,
  title: 'Foto eliminada en Conductor',
  message: 'La API de Pasajero no pudo actualizarse. Revisa el perfil al cambiar de modo.',
};
