import { useEffect, useEffectEvent, useState } from 'react';

import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { hasDriverProfile } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { choosePicture, interruptedChoice } from '@/core/tools/chosenPicture';
import { messageOf, useAction } from '@/core/tools/useAction';
import { useClearOnReconnect } from '@/core/tools/useClearOnReconnect';
import { pictures } from '@/device/pictures';
import type { DriverRecord } from '@/domain/drivers';
import type { ClientProfile } from '@/domain/passengers';
import { passengerPlatformAlert } from '@/passenger/kit/passengerPlatformAlert';
import { driverPhotoOf, useClientProfile, useDriverSide } from '@/passenger/kit/passengerProfile';

import { useProfileChange } from '../kit/useProfileChange';

const PASSENGER_PHOTO = '/client/profile/avatar';
const DRIVER_PHOTO = '/driver/profile/photo';
const UPLOAD_MS = 30_000;

/**
 * The passenger's photo. A user who also drives has a second one, which is changed along with it.
 */
export function usePassengerPhoto() {
  const { user } = useAuth();
  const profile = useClientProfile();
  const driver = useDriverSide();
  const beginChange = useProfileChange();
  const { busy, run } = useAction();
  const [preview, setPreview] = useState<string | null>(null);
  const [message, setMessage] = useState('');
  useClearOnReconnect(message, () => setMessage(''));

  const stored = (profile.data ?? user)?.avatarUrl ?? null;
  const driverPhoto = driverPhotoOf(driver.data);

  /**
   * Changes the driver's photo after the passenger's. A failure is reported, but the passenger's
   * new photo stays.
   */
  async function follow(action: () => Promise<unknown>, failed: string, news: string) {
    if (!hasDriverProfile(user)) return;
    try {
      await action();
    } catch (failure) {
      console.warn(`[KELTO AVATAR] API de conductor ${failed}`, messageOf(failure));
      setMessage(news);
    }
    void driver.refetch();
  }

  async function upload() {
    const { granted } = await pictures.requestPermission('library');
    if (!granted) {
      setMessage('Permite acceso a tus fotos para elegir una imagen de perfil.');
      return;
    }
    const uri = await choosePicture({ accountId: user?.id, purpose: 'passenger' }, 'library');
    if (uri !== null) await take(uri);
  }

  async function take(uri: string) {
    const keep = beginChange();
    const body = await photoBody(uri);
    setMessage('');
    setPreview(uri);
    const { avatarUrl } = await send(PASSENGER_PHOTO, body, async () => {
      const now = await read<ClientProfile>('/client/profile');
      return now.avatarUrl && now.avatarUrl !== stored ? now : undefined;
    });
    await follow(
      () =>
        send(DRIVER_PHOTO, body, async () => {
          const now = driverPhotoOf(await read<Partial<DriverRecord>>('/driver/me'));
          return now && now !== driverPhoto ? { avatarUrl: now } : undefined;
        }),
      'no sincronizo la foto',
      'Foto guardada en Pasajero. No pudimos actualizar tu perfil de Conductor.',
    );
    setPreview(avatarUrl);
    await keep({ avatarUrl });
  }

  async function remove() {
    const keep = beginChange();
    await insist(PASSENGER_PHOTO, {}, { method: 'DELETE' });
    setMessage('');
    await follow(
      () => insist(DRIVER_PHOTO, {}, { method: 'DELETE' }),
      'no elimino la foto',
      'Foto eliminada en Pasajero. No pudimos actualizar tu perfil de Conductor.',
    );
    setPreview(null);
    await keep({ avatarUrl: null });
  }

  const change = (action: () => Promise<unknown>) =>
    void run(() =>
      action().catch((failure) => {
        setPreview(null);
        setMessage(messageOf(failure, 'No pudimos cambiar la foto.'));
      }),
    );

  const takeInterrupted = useEffectEvent(async () => {
    const uri = await interruptedChoice({ accountId: user?.id, purpose: 'passenger' });
    if (uri !== null) change(() => take(uri));
  });
  useEffect(() => void takeInterrupted(), []);

  return {
    address: preview || driverPhoto || stored,
    busy,
    message,
    clearMessage: () => setMessage(''),
    openMenu: () =>
      passengerPlatformAlert('Foto de perfil', 'Elige cómo quieres actualizar tu foto.', [
        { text: 'Elegir de la galería', onPress: () => change(upload) },
        ...(stored
          ? [{ text: 'Quitar foto', style: 'destructive' as const, onPress: () => change(remove) }]
          : []),
        { text: 'Cancelar', style: 'cancel' },
      ]),
  };
}

/** Makes the photo small enough for slow connections and for the service. */
async function photoBody(uri: string) {
  const { base64 } = uri ? await pictures.squareJpeg(uri, { size: 720, quality: 0.58 }) : {};
  if (!base64) throw new Error('No pudimos leer la imagen seleccionada.');
  return { imageBase64: base64, mimeType: 'image/jpeg' };
}

type Sent = Pick<ClientProfile, 'avatarUrl'>;

const send = (path: string, body: object, found: () => Promise<Sent | undefined>) =>
  settled(tell<Sent>(path, body, { timeout: UPLOAD_MS }), found);
