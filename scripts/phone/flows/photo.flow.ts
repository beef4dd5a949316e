import { PICTURE_CHOICE_KEY, PREFERRED_MODE_KEY } from '@/core/storage/keys';

import { PASSWORD, flow, until } from '../flow';

const granted = async () => ({ granted: true, canAskAgain: true, status: 'granted' });

/** A camera with a photo that is wider than high. Each picture made of it starts like a JPEG. */
function withCamera() {
  const cuts: unknown[] = [];
  const picture = {
    width: 4000,
    height: 3000,
    saveAsync: async () => ({
      uri: 'file:///cache/small.jpg',
      base64: '/9j/4AAQSkZJRgABAQEASABIAAD/wAARCALQAtAD',
    }),
    release: () => undefined,
  };
  const context = {
    crop(cut: unknown) {
      cuts.push(cut);
      return context;
    },
    resize: () => context,
    renderAsync: async () => picture,
    release: () => undefined,
  };
  return {
    cuts,
    ExponentImagePicker: {
      requestCameraPermissionsAsync: granted,
      launchCameraAsync: async () => ({
        canceled: false,
        assets: [{ uri: 'file:///cache/photo.jpg' }],
      }),
    },
    ExpoImageManipulator: { manipulate: () => context },
  };
}

flow(
  'a driver without a photo takes one, and passengers see the middle of it',
  async ({ start }) => {
    const { cuts, ...camera } = withCamera();
    const { views, sees } = start({ expoAnswers: camera });
    views.open();
    await sees('Elegir modo conductor');
    views.press('Elegir modo conductor');
    await sees('MODO CONDUCTOR');
    views.write('Correo o teléfono', 'sinfoto@example.com');
    views.write('Contraseña', PASSWORD);
    views.press('Entrar a Kelto');

    await sees('Perfil');
    views.press('Perfil');
    await sees('Agregar foto de perfil');
    views.press('Agregar foto de perfil');
    await sees('Tomar foto');
    views.press('Tomar foto');
    await sees('Foto guardada');
    expect(cuts).toEqual([{ originX: 500, originY: 0, width: 3000, height: 3000 }]);
  },
);

flow(
  'a driver is told once that a photo is lost, because Android ended the app behind the camera',
  async ({ start, signIn, memory }) => {
    await signIn('sinfoto');
    memory.secure.set(PREFERRED_MODE_KEY, 'driver');
    const expoAnswers = {
      ExponentImagePicker: {
        requestCameraPermissionsAsync: granted,
        launchCameraAsync: () => new Promise(() => undefined),
        getPendingResultAsync: async () => null,
      },
    };
    const first = start({ expoAnswers });
    first.views.open();
    await first.tap('Perfil', 'Agregar foto de perfil', 'Tomar foto');
    const isOpen = () => first.diary.calls.some(({ method }) => method === 'launchCameraAsync');
    await until('the camera', isOpen);

    const second = start({ expoAnswers });
    second.views.open();
    await second.tap('Perfil');
    await second.sees('No pudimos actualizar tu foto');
    expect(memory.secure.has(PICTURE_CHOICE_KEY)).toBe(false);
  },
);
