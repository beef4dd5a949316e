/** Why the only driver who was asked isn't coming, in words for the passenger. */
export const ABSENCES = {
  OFFLINE: 'Tu conductor todavía no está conectado.',
  PAUSED: 'Tu conductor está en una pausa.',
  OTHER_LINE: 'Tu conductor trabaja ahora en otro trayecto.',
  OTHER_WAY: 'Tu conductor va ahora en el otro sentido.',
  OTHER_AIR: 'Tu conductor no puede recibir viajes ahora.',
  // The driver's debt is none of the passenger's business.
  IN_DEBT: 'Tu conductor no puede recibir viajes ahora.',
  FULL: 'Tu conductor no tiene puestos libres ahora.',
  PAST: 'Tu conductor ya pasó por tu punto de encuentro.',
  AT_STOP: 'Tu conductor todavía está en una parada.',
  REFUSED: 'Tu conductor no podrá llevarte.',
  SILENT: 'Tu conductor todavía no ha respondido.',
};
export type Absence = keyof typeof ABSENCES;

/** The reasons why a driver can't come at the moment. */
export type Obstacle = Exclude<Absence, 'AT_STOP' | 'REFUSED' | 'SILENT'>;

/** The same reasons, in words for the driver. */
export const OBSTACLES: Record<Obstacle, string> = {
  OFFLINE: 'todavía no estás conectado.',
  PAUSED: 'estás en una pausa.',
  OTHER_LINE: 'trabajas ahora en otro trayecto.',
  OTHER_WAY: 'vas ahora en el otro sentido.',
  OTHER_AIR: 'no puedes recibir viajes ahora.',
  IN_DEBT: 'tu deuda llegó a su límite. Págala en Inicio.',
  FULL: 'no tienes puestos libres ahora.',
  PAST: 'ya pasaste por su punto de encuentro.',
};

export const isObstacle = (why: Absence): why is Obstacle => why in OBSTACLES;
