/**
 * The values that a driver's application can contain. The form offers these, and the service
 * accepts no others.
 */

export const LICENSE_GRADES = [
  { value: '3ra', label: 'Tercer grado', note: 'Vehículos particulares' },
  { value: '4ta', label: 'Cuarto grado', note: 'Transporte de pasajeros' },
  { value: '5ta', label: 'Quinto grado', note: 'Vehículos de mayor capacidad' },
] as const;

export type LicenseGrade = (typeof LICENSE_GRADES)[number];

export const gradeLabel = (grade: string) =>
  LICENSE_GRADES.find(({ value }) => value === grade)?.label ?? grade;

/** A bank to which a driver's earnings can be sent by Pago Móvil. */
export interface PayoutBank {
  code: string;
  name: string;
  /** Other words by which people search for the bank. */
  aliases?: string;
}

export const VENEZUELA_BANKS: readonly PayoutBank[] = [
  { code: '0102', name: 'Banco de Venezuela', aliases: 'BDV' },
  { code: '0104', name: 'Venezolano de Crédito', aliases: 'Banco Venezolano de Crédito' },
  { code: '0105', name: 'Mercantil', aliases: 'Banco Mercantil' },
  { code: '0108', name: 'BBVA Provincial', aliases: 'Provincial' },
  { code: '0114', name: 'Bancaribe', aliases: 'Banco del Caribe' },
  { code: '0115', name: 'Banco Exterior', aliases: 'Exterior' },
  { code: '0128', name: 'Banco Caroní', aliases: 'Caroni' },
  { code: '0134', name: 'Banesco' },
  { code: '0137', name: 'Banco Sofitasa', aliases: 'Sofitasa' },
  { code: '0138', name: 'Banco Plaza', aliases: 'Plaza' },
  { code: '0146', name: 'Bangente', aliases: 'Banco de la Gente Emprendedora' },
  { code: '0151', name: 'BFC Banco Fondo Común', aliases: 'Fondo Común' },
  { code: '0156', name: '100% Banco', aliases: 'Cien por Ciento Banco' },
  { code: '0157', name: 'DelSur Banco Universal', aliases: 'Del Sur' },
  { code: '0163', name: 'Banco del Tesoro', aliases: 'Tesoro' },
  { code: '0166', name: 'Banco Agrícola de Venezuela', aliases: 'Agrícola BAV' },
  { code: '0168', name: 'Bancrecer' },
  { code: '0169', name: 'R4 Banco Microfinanciero', aliases: 'Mi Banco' },
  { code: '0171', name: 'Banco Activo', aliases: 'Activo' },
  { code: '0172', name: 'Bancamiga' },
  { code: '0173', name: 'Banco Internacional de Desarrollo', aliases: 'BID' },
  { code: '0174', name: 'Banplus', aliases: 'Banplus Banco Universal' },
  { code: '0175', name: 'Banco Digital de los Trabajadores', aliases: 'Bicentenario BDT' },
  { code: '0177', name: 'BANFANB', aliases: 'Banco de la Fuerza Armada' },
  { code: '0178', name: 'N58 Banco Digital', aliases: 'N58' },
  { code: '0191', name: 'Banco Nacional de Crédito', aliases: 'BNC' },
];

export const bankOf = (code: string) => VENEZUELA_BANKS.find((bank) => bank.code === code);

/** The photos that an application needs. */
export const DOCUMENT_KINDS = [
  'PROFILE_PHOTO',
  'LICENSE_FRONT',
  'LICENSE_BACK',
  'VEHICLE_FRONT',
  'VEHICLE_SIDE',
  'VEHICLE_BACK',
  'VEHICLE_PLATE',
] as const;
