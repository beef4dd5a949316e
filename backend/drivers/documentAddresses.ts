import { createHmac, timingSafeEqual } from 'node:crypto';

import { DOCUMENT_KINDS } from '@/domain/driverApplication';
import { DAY_MS } from '@/domain/venezuelaTime';

import { pictureUrl } from '../pictures/pictures';
import type { World } from '../world';
import type { Application } from './driver';

/** What a document's address has after the file's name. */
export interface Permit {
  until?: string;
  seal?: string;
}

/**
 * The addresses under which applicants see the photos of their documents. Anybody who has an address
 * can open it, so it only works for one to two days.
 */
export class DocumentAddresses {
  readonly #ownersOf;

  constructor(
    private readonly world: World,
    private readonly secret: string,
  ) {
    // Passengers also see a driver's vehicle from the front (`vehiclePhotoOf`).
    this.#ownersOf = DOCUMENT_KINDS.map((kind) =>
      world.accounts.index(({ application, driver }) =>
        kind === 'VEHICLE_FRONT' && driver ? null : application?.documents[kind],
      ),
    );
  }

  /** The addresses stay the same for a whole day, since the app caches photos by address. */
  of({ documents }: Application, origin: string): Record<string, string> {
    const until = `${(Math.floor(this.world.clock.now() / DAY_MS) + 2) * DAY_MS}`;
    return Object.fromEntries(
      Object.entries(documents).map(([kind, file]) => [
        kind,
        `${pictureUrl(origin, file)}?until=${until}&seal=${this.#seal(file, until)}`,
      ]),
    );
  }

  isPrivate(file: string): boolean {
    return this.#ownersOf.some((find) => find(file).length > 0);
  }

  isPermitted(file: string, { until = '', seal = '' }: Permit): boolean {
    const expected = Buffer.from(this.#seal(file, until));
    const given = Buffer.from(seal);
    const isGenuine = given.length === expected.length && timingSafeEqual(given, expected);
    return isGenuine && this.world.clock.now() < Number(until);
  }

  #seal(file: string, until: string): string {
    return createHmac('sha256', this.secret)
      .update(`document/${file}/${until}`)
      .digest('base64url');
  }
}
