/*
 * Asks for permission, opens the camera or gallery, and turns a chosen picture into a small JPEG.
 * The two JPEG methods differ only in the function they pass to smallJpeg, which opens the
 * picture, applies that function, saves the result and releases the image objects.
 */
import { type ImageRef, ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import * as ImagePicker from 'expo-image-picker';

import type { Pictures, SmallJpeg } from './types';

/** Expo's modules do this on phones and in browsers alike. */
export const expoPictures: Pictures = {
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
    // A cancelled picker gives null assets, so the list above is empty, picture is undefined and
    // the result is null.
    return picture ? picture.uri || '' : null;
  },

  squareJpeg: (uri, { size, quality }) =>
    smallJpeg(uri, quality, (original) => {
      const { width, height } = original;
      // The shorter side sets the square: a picture of 4000 by 3000 gives a side of 3000, cut out
      // from x 500 and y 0.
      const side = Math.min(width, height);
      // Browsers cut nothing out, and some phones let the frame be stretched.
      return ImageManipulator.manipulate(original)
        .crop({
          originX: Math.floor((width - side) / 2),
          originY: Math.floor((height - side) / 2),
          width: side,
          height: side,
        })
        .resize({ width: size, height: size });
    }),

  // With only a width given, the height follows in proportion: 3000 by 4000 at width 1200 becomes
  // 1200 by 1600.
  wholeJpeg: (uri, { width, quality }) =>
    smallJpeg(uri, quality, (original) => ImageManipulator.manipulate(original).resize({ width })),
};

async function smallJpeg(
  uri: string,
  quality: number,
  shape: (original: ImageRef) => ReturnType<typeof ImageManipulator.manipulate>,
): Promise<SmallJpeg> {
  const opened = ImageManipulator.manipulate(uri);
  // Rendered before shaping, because the crop is computed from the width and height of the
  // rendered image.
  const original = await opened.renderAsync();
  const shaped = shape(original);
  const picture = await shaped.renderAsync();
  try {
    const saved = await picture.saveAsync({
      format: SaveFormat.JPEG,
      compress: quality,
      base64: true,
    });
    return { base64: saved.base64 ?? '', uri: saved.uri };
  } finally {
    // A photo of a phone's camera takes 50 MB as long as anything holds it.
    for (const held of [opened, original, shaped, picture]) held.release();
  }
}
