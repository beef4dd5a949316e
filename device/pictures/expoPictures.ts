import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import * as ImagePicker from 'expo-image-picker';

import type { Pictures } from './types';

/** Expo's modules do this on phones and in browsers alike. */
export const expoPictures: Pictures = {
  requestPermission: (from) =>
    from === 'camera'
      ? ImagePicker.requestCameraPermissionsAsync()
      : ImagePicker.requestMediaLibraryPermissionsAsync(),

  async choose(from) {
    const open =
      from === 'camera' ? ImagePicker.launchCameraAsync : ImagePicker.launchImageLibraryAsync;
    const { assets } = await open({
      mediaTypes: ['images'],
      allowsEditing: true,
      aspect: [1, 1],
      quality: 1,
    });
    const [picture] = assets ?? [];
    return picture ? picture.uri || '' : null;
  },

  async squareJpeg(uri, { size, quality }) {
    const opened = ImageManipulator.manipulate(uri);
    const original = await opened.renderAsync();
    const { width, height } = original;
    const side = Math.min(width, height);
    // Browsers cut nothing out, and some phones let the frame be stretched.
    const square = ImageManipulator.manipulate(original)
      .crop({
        originX: Math.floor((width - side) / 2),
        originY: Math.floor((height - side) / 2),
        width: side,
        height: side,
      })
      .resize({ width: size, height: size });
    const picture = await square.renderAsync();
    try {
      const saved = await picture.saveAsync({
        format: SaveFormat.JPEG,
        compress: quality,
        base64: true,
      });
      return { base64: saved.base64 ?? '', uri: saved.uri };
    } finally {
      // A photo of a phone's camera takes 50 MB as long as anything holds it.
      for (const held of [opened, original, square, picture]) held.release();
    }
  },
};
