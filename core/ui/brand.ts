export const KELTO_SLOGAN = 'Muévete más, gasta menos.';
