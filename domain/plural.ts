/** The ending of a word beside its count: "1 puesto", "2 puestos". */
export const plural = (count: number, ending = 's') => (count === 1 ? '' : ending);
