export const NAVY = '#071E46';
export const LIME = '#B6F000';
export const BLUE = '#0757E8';
export const WHITE = '#FFFFFF';
