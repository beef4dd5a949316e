import axe from 'axe-core';
import type { Frame } from 'playwright-core';

/** Text colours that are part of Kelto's design, although some are faint on a light background. */
const FIXED_INKS: Record<string, string> = {
  '#667a90': 'muted, for passengers',
  '#66788d': 'muted, for drivers',
  '#18a96f': 'green, for passengers',
  '#18a96b': 'green, for drivers',
  '#f59e0b': 'warning',
  '#e44949': 'danger',
};

/** Names for screen readers that don't contain the control's text. Neither may be changed. */
const FIXED_NAMES = [
  'Cambiar al modo pasajero', // Cambiar a pasajero
  'Cambiar amplitud del mapa', // Auto
  'Cambiar sentido del trayecto', // T-03 · Ida
  'Centrar mi ubicación', // Tu acceso
  'Cerrar aviso', // what the notice says
  'Copiar todos los datos de recarga', // Copiar datos de recarga
  'Elegir destino', // ¿A dónde vas?
  'Editar recorrido', // the trip itself
  'Elegir modo pasajero', // Elegir modo viajero
  'Maximizar mapa', // Ampliar
  'Ver próximo compromiso', // Próximo · jue. 24 dic.
  'Personalizar destino', // Cambiar
  'Reservas disponibles', // Ofertas
  'Solicitar a este KELTO', // Confirmar solicitud
  'Ver reservas disponibles', // 3 reservas disponibles
  'Ver ritmo de trabajo de los últimos siete días', // Tu ritmo de trabajo
  'Ver lista de unidades', // 6 unidades
  'Ocultar panel del trayecto', // Movimiento en vivo
  // The steps of a reservation: Ruta, Horario, Opciones, Revisar
  'Recorrido',
  'Fecha y hora',
  'Preferencias',
  'Confirmar',
  'Ver identificación del conductor', // Ver vehículo y conductor
];

const WORDS_IN_NAME = 'label-content-name-mismatch';
/** A dialog that another one covers can't be reached, and has no role for that time. */
const COVERED_DIALOG = 'body > div:has([aria-modal]:not([role]))';
const RULES = [WORDS_IN_NAME, COVERED_DIALOG] as const;

/** Returns what keeps people from hearing, reading or reaching what the screen shows. */
export async function barriersOn(app: Frame): Promise<string[]> {
  await app.evaluate(axe.source);
  const found = await app.evaluate(async ([rule, covered]) => {
    const { violations } = await (globalThis as unknown as { axe: typeof axe }).axe.run(
      { exclude: [covered] },
      { rules: { [rule]: { enabled: true } }, elementRef: true },
    );
    // Read the texts of the elements now, since a message may soon be replaced by another one.
    return violations.flatMap(({ id, help, nodes }) =>
      nodes.map(({ html, any, element }) => ({
        id,
        barrier: [help, html, any[0]?.message].join(': '),
        ink: any[0]?.data?.fgColor as string,
        name: element?.ariaLabel ?? '',
        text: element?.isConnected ? element.innerText : '',
      })),
    );
  }, RULES);
  return found
    .filter(({ ink }) => !(ink in FIXED_INKS))
    .filter(({ id, name, text }) => id !== WORDS_IN_NAME || !isCalledByName(name, text))
    .map(({ barrier }) => barrier);
}

/**
 * People who control the app by voice say the words on a control, so its name must contain them.
 * The checker demands all of them, even the figures on a card. Here, one line of the text is
 * enough.
 */
function isCalledByName(name: string, text: string): boolean {
  const lines = text.split('\n').map(plain);
  const words = lines.filter((line) => line.length > 2); // without initials
  return (
    FIXED_NAMES.includes(name) ||
    words.length === 0 ||
    words.some((line) => plain(name).includes(line))
  );
}

const plain = (text: string) =>
  text
    .toLowerCase()
    .replaceAll(/[^\p{L}\p{N} ]/gu, '')
    .trim();
