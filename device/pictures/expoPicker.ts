import * as ImagePicker from 'expo-image-picker';

import type { Pictures } from './types';

const chosen = (assets: readonly ImagePicker.ImagePickerAsset[] | null): string | null =>
  assets?.[0] ? assets[0].uri || '' : null;

/** Expo's module lets users choose pictures both on phones and in browsers. */
export const expoPicker: Pick<Pictures, 'requestPermission' | 'choose' | 'interrupted'> = {
  requestPermission: (from) =>
    from === 'camera'
      ? ImagePicker.requestCameraPermissionsAsync()
      : ImagePicker.requestMediaLibraryPermissionsAsync(),

  async choose(from, { whole = false } = {}) {
    const open =
      from === 'camera' ? ImagePicker.launchCameraAsync : ImagePicker.launchImageLibraryAsync;
    const { assets } = await open({
      mediaTypes: ['images'],
      ...(!whole && { allowsEditing: true, aspect: [1, 1] }),
      quality: 1,
    }).catch(() => {
      // The module's own messages are in English.
      throw new Error('No pudimos leer la imagen seleccionada.');
    });
    return chosen(assets);
  },

  async interrupted() {
    const result = await ImagePicker.getPendingResultAsync();
    return result && 'assets' in result ? chosen(result.assets) : null;
  },
};
