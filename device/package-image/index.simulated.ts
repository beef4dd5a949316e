import type { PackageImage } from './types';

export const packageImage: PackageImage = {
  source: () => null,
};
