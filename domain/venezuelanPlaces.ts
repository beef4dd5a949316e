/** The 24 states of Venezuela with their main cities, as the app's forms offer them. */
export const VENEZUELA_CITIES: Record<string, readonly string[]> = {
  Amazonas: [
    'Puerto Ayacucho',
    'San Fernando de Atabapo',
    'San Juan de Manapiare',
    'La Esmeralda',
    'Maroa',
  ],
  Anzoátegui: [
    'Barcelona',
    'Puerto La Cruz',
    'Lechería',
    'El Tigre',
    'Anaco',
    'Cantaura',
    'Clarines',
    'Pariaguán',
    'San José de Guanipa',
    'Puerto Píritu',
    'Onoto',
    'Aragua de Barcelona',
  ],
  Apure: [
    'San Fernando de Apure',
    'Guasdualito',
    'Achaguas',
    'Biruaca',
    'Elorza',
    'Mantecal',
    'Bruzual',
    'San Juan de Payara',
  ],
  Aragua: [
    'Maracay',
    'Turmero',
    'La Victoria',
    'Cagua',
    'Villa de Cura',
    'El Limón',
    'Santa Rita',
    'Palo Negro',
    'San Mateo',
    'Las Tejerías',
    'Ocumare de la Costa',
  ],
  Barinas: [
    'Barinas',
    'Barinitas',
    'Socopó',
    'Santa Bárbara de Barinas',
    'Ciudad Bolivia',
    'Sabaneta',
    'Barrancas',
    'Libertad',
  ],
  Bolívar: [
    'Ciudad Bolívar',
    'Ciudad Guayana',
    'Puerto Ordaz',
    'San Félix',
    'Upata',
    'El Callao',
    'Tumeremo',
    'Guasipati',
    'Santa Elena de Uairén',
    'Caicara del Orinoco',
  ],
  Carabobo: [
    'Valencia',
    'Puerto Cabello',
    'Guacara',
    'Naguanagua',
    'San Diego',
    'Tocuyito',
    'Los Guayos',
    'Mariara',
    'Bejuma',
    'Morón',
  ],
  Cojedes: [
    'San Carlos',
    'Tinaquillo',
    'Tinaco',
    'El Baúl',
    'Macapo',
    'Las Vegas',
    'Libertad de Cojedes',
  ],
  'Delta Amacuro': ['Tucupita', 'Pedernales', 'Curiapo'],
  'Distrito Capital': ['Caracas'],
  Falcón: [
    'Coro',
    'Punto Fijo',
    'Santa Ana de Coro',
    'Tucacas',
    'Chichiriviche',
    'Dabajuro',
    'Cumarebo',
    'La Vela de Coro',
    'Pueblo Nuevo',
  ],
  Guárico: [
    'San Juan de los Morros',
    'Calabozo',
    'Valle de la Pascua',
    'Zaraza',
    'Altagracia de Orituco',
    'El Sombrero',
    'Ortiz',
    'Tucupido',
  ],
  'La Guaira': [
    'La Guaira',
    'Maiquetía',
    'Catia La Mar',
    'Caraballeda',
    'Macuto',
    'Naiguatá',
    'Carayaca',
  ],
  Lara: ['Barquisimeto', 'Cabudare', 'Carora', 'Quíbor', 'El Tocuyo', 'Duaca', 'Sanare', 'Sarare'],
  Mérida: [
    'Mérida',
    'El Vigía',
    'Ejido',
    'Tovar',
    'Lagunillas',
    'Bailadores',
    'Timotes',
    'Santa Cruz de Mora',
  ],
  Miranda: [
    'Los Teques',
    'Guarenas',
    'Guatire',
    'Petare',
    'Charallave',
    'Ocumare del Tuy',
    'Cúa',
    'Santa Teresa del Tuy',
    'Higuerote',
    'San Antonio de los Altos',
    'Baruta',
    'Chacao',
    'El Hatillo',
  ],
  Monagas: [
    'Maturín',
    'Punta de Mata',
    'Caripito',
    'Caripe',
    'Temblador',
    'Aragua de Maturín',
    'Caicara de Maturín',
    'Quiriquire',
    'Barrancas del Orinoco',
    'Santa Bárbara',
    'Aguasay',
    'Jusepín',
  ],
  'Nueva Esparta': [
    'Porlamar',
    'La Asunción',
    'Pampatar',
    'Juan Griego',
    'El Valle del Espíritu Santo',
    'Boca del Río',
    'Punta de Piedras',
    'San Juan Bautista',
  ],
  Portuguesa: [
    'Guanare',
    'Acarigua',
    'Araure',
    'Turén',
    'Ospino',
    'Villa Bruzual',
    'Biscucuy',
    'Píritu',
    'Papelón',
  ],
  Sucre: [
    'Cumaná',
    'Carúpano',
    'Güiria',
    'Cariaco',
    'Río Caribe',
    'Araya',
    'Casanay',
    'Irapa',
    'El Pilar',
  ],
  Táchira: [
    'San Cristóbal',
    'Táriba',
    'Rubio',
    'San Antonio del Táchira',
    'Ureña',
    'La Fría',
    'Colón',
    'La Grita',
    'Palmira',
    'Michelena',
    'Capacho',
  ],
  Trujillo: [
    'Trujillo',
    'Valera',
    'Boconó',
    'Betijoque',
    'Sabana de Mendoza',
    'Escuque',
    'Carache',
    'Pampán',
  ],
  Yaracuy: [
    'San Felipe',
    'Yaritagua',
    'Chivacoa',
    'Nirgua',
    'Cocorote',
    'Independencia',
    'Aroa',
    'Urachiche',
  ],
  Zulia: [
    'Maracaibo',
    'Cabimas',
    'Ciudad Ojeda',
    'Santa Bárbara del Zulia',
    'Machiques',
    'La Villa del Rosario',
    'San Francisco',
    'Los Puertos de Altagracia',
    'Bachaquero',
    'Lagunillas',
    'Mene Grande',
  ],
};

const inSpanish = new Intl.Collator('es').compare;

export const VENEZUELA_STATES: readonly string[] = Object.keys(VENEZUELA_CITIES).sort(inSpanish);

export const citiesForState = (state: string): string[] => [...citiesOf(state)].sort(inSpanish);

/**
 * A name in lower case, without accents and surrounding spaces: "Mérida" and " merida" are one
 * place.
 */
export function normalizeLocationName(value: unknown): string {
  return String(value ?? '')
    .trim()
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
}

export function isCityInState(state: string, city: string): boolean {
  const name = normalizeLocationName(city);
  return citiesOf(state).some((candidate) => normalizeLocationName(candidate) === name);
}

/** The state of a city, or "" when it is unknown or lies in more than one. */
export function inferVenezuelanState(city: string): string {
  const states = VENEZUELA_STATES.filter((state) => isCityInState(state, city));
  return states.length === 1 ? (states[0] ?? '') : '';
}

const citiesOf = (state: string): readonly string[] =>
  Object.hasOwn(VENEZUELA_CITIES, state) ? (VENEZUELA_CITIES[state] ?? []) : [];
