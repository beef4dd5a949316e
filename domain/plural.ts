/** The plural ending that a word needs after a count: "1 puesto", "2 puestos". */
export const plural = (count: number, ending = 's') => (count === 1 ? '' : ending);
