import { createContext } from 'react';

/** The maximum width of a sheet in a wide window: as wide as the page below it. */
export const SheetWidth = createContext(600);
