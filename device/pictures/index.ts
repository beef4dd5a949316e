import { type ImageRef, ImageManipulator, SaveFormat } from 'expo-image-manipulator';

import { expoPicker } from './expoPicker';
import type { Pictures, SmallJpeg } from './types';

export const pictures: Pictures = {
  ...expoPicker,

  squareJpeg: (uri, { size, quality }) =>
    smallJpeg(uri, quality, (original) => {
      const { width, height } = original;
      const side = Math.min(width, height);
      // On some phones, the user can stretch the frame, so it may not be a square.
      const square = ImageManipulator.manipulate(original).crop({
        originX: Math.floor((width - side) / 2),
        originY: Math.floor((height - side) / 2),
        width: side,
        height: side,
      });
      return shrunk(square, size);
    }),

  wholeJpeg: (uri, { width, quality }) =>
    smallJpeg(uri, quality, (original) => shrunk(ImageManipulator.manipulate(original), width)),
};

type Editor = ReturnType<typeof ImageManipulator.manipulate>;

/**
 * Android makes each new pixel from only four old ones. In a single step, most pixels of a large
 * photo would be skipped, which garbles small print. The step in between needs little memory.
 */
const shrunk = (picture: Editor, width: number): Editor =>
  picture.resize({ width: 2 * width }).resize({ width });

async function smallJpeg(
  uri: string,
  quality: number,
  shape: (original: ImageRef) => Editor,
): Promise<SmallJpeg> {
  const opened = ImageManipulator.manipulate(uri);
  const original = await opened.renderAsync().catch(() => null);
  if (!original) return { base64: '', uri: '' };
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
    // A camera photo takes 50 MB until everything that holds it is released.
    for (const held of [opened, original, shaped, picture]) held.release();
  }
}
