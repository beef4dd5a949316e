import { createElement, Fragment } from 'react';

import type { Navigation } from './types';

/** Browsers have no turn-by-turn guidance: there is never a controller. */
export const navigation: Navigation = {
  Provider: ({ children }) => createElement(Fragment, null, children),
};
