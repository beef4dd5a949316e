import { randomBytes } from 'node:crypto';

/** Letters, digits and hyphens only: ids travel in paths. Never one of the fixed path words. */
export const newId = (kind: string): string => `${kind}-${randomBytes(9).toString('hex')}`;
