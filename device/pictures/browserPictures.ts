import { element } from '@/device/page';

import { expoPicker } from './expoPicker';
import type { Pictures, SmallJpeg } from './types';

/**
 * Browsers scale a picture themselves. Expo's module reads each of its pixels in JavaScript, which
 * freezes the page for seconds.
 */
export const browserPictures: Pictures = {
  ...expoPicker,

  async squareJpeg(uri, { size, quality }) {
    const picture = await opened(uri);
    if (!picture) return UNREADABLE;
    const { naturalWidth: width, naturalHeight: height } = picture;
    const side = Math.min(width, height);
    // In browsers, the user can't crop the picture.
    const cut = { left: (width - side) / 2, top: (height - side) / 2, width: side, height: side };
    return drawn(picture, cut, { width: size, height: size, quality });
  },

  async wholeJpeg(uri, { width, quality }) {
    const picture = await opened(uri);
    if (!picture) return UNREADABLE;
    const { naturalWidth, naturalHeight } = picture;
    const height = Math.round((width * naturalHeight) / naturalWidth);
    const whole = { left: 0, top: 0, width: naturalWidth, height: naturalHeight };
    return drawn(picture, whole, { width, height, quality });
  },
};

const UNREADABLE: SmallJpeg = { base64: '', uri: '' };

/** Null for a file that is no picture, or of a kind that this browser doesn't know. */
async function opened(uri: string): Promise<HTMLImageElement | null> {
  const picture = element('img');
  picture.src = uri;
  return picture.decode().then(
    () => picture,
    () => null,
  );
}

interface Cut {
  left: number;
  top: number;
  width: number;
  height: number;
}

function drawn(
  picture: HTMLImageElement,
  { left, top, ...cut }: Cut,
  { width, height, quality }: { width: number; height: number; quality: number },
): SmallJpeg {
  const canvas = element('canvas');
  canvas.width = width;
  canvas.height = height;
  const pen = canvas.getContext('2d');
  if (!pen) return UNREADABLE;
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, left, top, cut.width, cut.height, 0, 0, width, height);
  const uri = canvas.toDataURL('image/jpeg', quality);
  return { base64: uri.slice(uri.indexOf(',') + 1), uri };
}
