import * as ImagePicker from 'expo-image-picker';

import type { Pictures } from './types';

/** Expo's module chooses on phones and in browsers alike. */
export const expoPicker: Pick<Pictures, 'requestPermission' | 'choose'> = {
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
    });
    const [picture] = assets ?? [];
    return picture ? picture.uri || '' : null;
  },
};
