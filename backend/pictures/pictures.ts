import { createHash, randomBytes } from 'node:crypto';

import { badInput } from '../refusal';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';
import { pictureSize } from './pictureSize';

export interface Picture {
  type: string;
  bytes: Buffer;
}

export interface Upload {
  imageBase64: string;
  mimeType: string;
}

/** A picture as it is saved. Its bytes are text, since JSON can't contain them. */
interface Written {
  id: string;
  type: string;
  base64: string;
}

/**
 * A picture in memory. Its bytes are outside the heap, which the photos of a full town would fill.
 */
class Stored implements Picture {
  constructor(
    readonly id: string,
    readonly type: string,
    readonly bytes: Buffer,
  ) {}

  toJSON(): Written {
    const { id, type, bytes } = this;
    return { id, type, base64: bytes.toString('base64') };
  }
}

function fromWritten(record: object): Stored {
  const { id, type, base64 } = record as Written;
  return new Stored(id, type, Buffer.from(base64, 'base64'));
}

interface Kind {
  ending: string;
  isSuch: (bytes: Buffer) => boolean;
}

const KINDS = new Map<string, Kind>([
  ['image/jpeg', { ending: 'jpg', isSuch: (bytes) => beginsWith(bytes, 'ffd8ff') }],
  ['image/png', { ending: 'png', isSuch: (bytes) => beginsWith(bytes, '89504e470d0a1a0a') }],
  [
    'image/webp',
    {
      ending: 'webp',
      isSuch: (bytes) =>
        beginsWith(bytes, '52494646') && bytes.toString('latin1', 8, 12) === 'WEBP',
    },
  ],
]);

const beginsWith = (bytes: Buffer, hex: string) => bytes.toString('hex', 0, hex.length / 2) === hex;

/**
 * Pictures by file name. A new picture always gets a new name, since the app caches them by
 * address.
 */
export class Pictures {
  readonly files: Records<Stored>;
  #own = new Map<string, Picture>();

  constructor(journal: Journal) {
    this.files = new Records('picture', journal, fromWritten);
  }

  get(file: string): Picture | undefined {
    return this.files.get(file) ?? this.#own.get(file);
  }

  addUpload(upload: Upload): string {
    return this.add(readUpload(upload));
  }

  add({ type, bytes }: Picture): string {
    const id = `${randomBytes(16).toString('hex')}.${endingOf(type)}`;
    this.files.add(new Stored(id, type, bytes));
    return id;
  }

  /** Adds a picture that is part of the service. The same picture always gets the same name. */
  addOwn(picture: Picture): string {
    const digest = createHash('sha256').update(picture.bytes).digest('hex');
    const file = `${digest.slice(0, 32)}.${endingOf(picture.type)}`;
    this.#own.set(file, picture);
    return file;
  }

  remove(file: string | null): void {
    if (file) this.files.remove(file);
  }

  clear(): void {
    this.files.clear();
  }
}

const MOST_POINTS = 4096;
const UNREADABLE = 'La foto no se puede leer. Elige otra en formato JPG, PNG o WebP.';

/** Reads an uploaded picture, and refuses bytes that aren't a picture of the named type. */
export function readUpload({ imageBase64, mimeType }: Upload): Picture {
  const bytes = Buffer.from(imageBase64, 'base64');
  if (!KINDS.get(mimeType)?.isSuch(bytes)) {
    throw badInput(UNREADABLE);
  }
  const size = pictureSize(mimeType, bytes);
  if (!size) throw badInput(UNREADABLE);
  // Even a small file can hold a picture so large that it freezes every phone that shows it.
  if (Math.max(size.width, size.height) > MOST_POINTS) {
    throw badInput(
      `La foto es demasiado grande. Elige una de hasta ${MOST_POINTS} píxeles por lado.`,
    );
  }
  return { type: mimeType, bytes };
}

const endingOf = (type: string) => KINDS.get(type)?.ending ?? 'bin';

export const pictureUrl = (origin: string, file: string | null): string | null =>
  file && `${origin}/api/v1/uploads/${file}`;
