import { randomBytes } from 'node:crypto';

/**
 * Creates an id. Ids are used in paths, so they contain only letters, digits and hyphens, and never
 * equal a fixed word of a path.
 */
export const newId = (kind: string): string => `${kind}-${randomBytes(9).toString('hex')}`;
