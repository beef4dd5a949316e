import { Appearance } from 'react-native';

import type { ColorScheme } from './types';

export const colorScheme: ColorScheme = {
  use: (mode) => Appearance.setColorScheme(mode),
};
