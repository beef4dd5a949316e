import { randomBytes } from 'node:crypto';

import { badInput } from '../refusal';

export interface Picture {
  type: string;
  bytes: Buffer;
}

const KINDS: Record<string, { ending: string; isSuch: (bytes: Buffer) => boolean }> = {
  'image/jpeg': { ending: 'jpg', isSuch: (bytes) => beginsWith(bytes, 'ffd8ff') },
  'image/png': { ending: 'png', isSuch: (bytes) => beginsWith(bytes, '89504e470d0a1a0a') },
  'image/webp': {
    ending: 'webp',
    isSuch: (bytes) => beginsWith(bytes, '52494646') && bytes.toString('latin1', 8, 12) === 'WEBP',
  },
};

const beginsWith = (bytes: Buffer, hex: string) => bytes.toString('hex', 0, hex.length / 2) === hex;

/** Uploaded pictures by file name. A new picture gets a new name: the app keeps them by address. */
export class Pictures {
  #files = new Map<string, Picture>();

  get(file: string): Picture | undefined {
    return this.#files.get(file);
  }

  addUpload({ imageBase64, mimeType }: { imageBase64: string; mimeType: string }): string {
    const bytes = Buffer.from(imageBase64, 'base64');
    if (!KINDS[mimeType]?.isSuch(bytes)) {
      throw badInput('La foto no se puede leer. Elige otra en formato JPG, PNG o WebP.');
    }
    return this.add({ type: mimeType, bytes });
  }

  add(picture: Picture): string {
    const file = `${randomBytes(16).toString('hex')}.${KINDS[picture.type]?.ending ?? 'bin'}`;
    this.#files.set(file, picture);
    return file;
  }

  remove(file: string | null): void {
    if (file) this.#files.delete(file);
  }

  clear(): void {
    this.#files.clear();
  }
}

export const pictureUrl = (origin: string, file: string | null): string | null =>
  file && `${origin}/api/v1/uploads/${file}`;
