import { createHash, randomBytes } from 'node:crypto';

import { badInput } from '../refusal';
import type { Journal } from '../store/journal';
import { PICTURE } from '../store/store';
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
 * A picture in memory. Its bytes are outside the heap, which many photos would fill while the
 * database is unavailable.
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

function fromWritten({ id, type, base64 }: Written): Stored {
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
 * address. Uploaded ones are read from the database whenever somebody asks for them.
 */
export class Pictures {
  /** The names of all uploaded pictures, so that nobody can burden the database with others. */
  #uploaded: Set<string>;
  /** The pictures that are part of the service and, without a database, the uploaded ones. */
  #held = new Map<string, Picture>();
  #reading = new Map<string, Promise<Picture | undefined>>();
  /**
   * Pictures that may still be on their way to somebody. All answers share the same bytes.
   * Otherwise, somebody who asks thousands of times and reads no answer could fill the memory.
   */
  #sent = new Map<string, { type: string; bytes: WeakRef<Buffer> }>();

  constructor(private readonly journal: Journal) {
    this.#uploaded = new Set(journal.take(PICTURE).map((kept) => (kept as Written).id));
  }

  async get(file: string): Promise<Picture | undefined> {
    const held = this.#held.get(file);
    if (held || !this.#uploaded.has(file)) return held;
    const { type = '', bytes } = this.#sent.get(file) ?? {};
    const sent = bytes?.deref();
    if (sent) return { type, bytes: sent };
    const reading =
      this.#reading.get(file) ?? this.#read(file).finally(() => this.#reading.delete(file));
    this.#reading.set(file, reading);
    return reading;
  }

  async #read(file: string): Promise<Picture | undefined> {
    const found = (await this.journal.picture(file)) as Stored | Written | null;
    if (!found) return undefined;
    const { type, bytes } = found instanceof Stored ? found : fromWritten(found);
    this.#sent.set(file, { type, bytes: new WeakRef(bytes) });
    return { type, bytes };
  }

  addUpload(upload: Upload): string {
    return this.add(readUpload(upload));
  }

  add({ type, bytes }: Picture): string {
    const id = `${randomBytes(16).toString('hex')}.${endingOf(type)}`;
    const picture = new Stored(id, type, bytes);
    this.#uploaded.add(id);
    if (this.journal.isKept) this.journal.note(PICTURE, id, picture);
    else this.#held.set(id, picture);
    return id;
  }

  /** Adds a picture that is part of the service. The same picture always gets the same name. */
  addOwn(picture: Picture): string {
    const digest = createHash('sha256').update(picture.bytes).digest('hex');
    const file = `${digest.slice(0, 32)}.${endingOf(picture.type)}`;
    this.#held.set(file, picture);
    return file;
  }

  remove(file: string | null): void {
    if (!file || !this.#uploaded.delete(file)) return;
    this.#held.delete(file);
    this.#sent.delete(file);
    this.journal.note(PICTURE, file, null);
  }

  clear(): void {
    for (const file of this.#uploaded) this.remove(file);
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
