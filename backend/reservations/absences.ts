/** Why the one driver who was asked doesn't come, as their passenger reads it. */
export const ABSENCES = {
  OFFLINE: 'Tu conductor todavía no está conectado.',
  PAUSED: 'Tu conductor está en una pausa.',
  OTHER_LINE: 'Tu conductor trabaja ahora en otro trayecto.',
  OTHER_WAY: 'Tu conductor va ahora en el otro sentido.',
  BLOCKED: 'Tu conductor no puede recibir viajes ahora.',
  FULL: 'Tu conductor no tiene puestos libres ahora.',
  PAST: 'Tu conductor ya pasó por tu punto de encuentro.',
  REFUSED: 'Tu conductor no podrá llevarte.',
  SILENT: 'Tu conductor todavía no ha respondido.',
};
export type Absence = keyof typeof ABSENCES;
