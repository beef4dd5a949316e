import { createContext } from 'react';

/** The most that a sheet takes of a wide window: as much as the page below it. */
export const SheetWidth = createContext(600);
