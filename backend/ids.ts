import { randomBytes } from 'node:crypto';

/** Ids stand in paths: they have letters, digits and hyphens only, and never equal a fixed word of a path. */
export const newId = (kind: string): string => `${kind}-${randomBytes(9).toString('hex')}`;
