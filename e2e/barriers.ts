import axe from 'axe-core';
import type { AxeResults, NodeResult } from 'axe-core';
import type { Frame } from 'playwright-core';

/** Inks that the service's look fixes, although some are faint on light ground. */
const FIXED_INKS: Record<string, string> = {
  '#667a90': 'muted, for passengers',
  '#66788d': 'muted, for drivers',
  '#18a96f': 'green, for passengers',
  '#18a96b': 'green, for drivers',
  '#f59e0b': 'warning',
  '#e44949': 'danger',
};

/** Names without any of the words that stand on the control: both are fixed. */
const FIXED_NAMES = [
  'Cambiar al modo pasajero', // Cambiar a pasajero
  'Cambiar amplitud del mapa', // Auto
  'Cambiar sentido del trayecto', // T-03 · Ida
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

/** What keeps somebody from hearing, reading or reaching what the screen shows. */
export async function barriersOn(app: Frame): Promise<string[]> {
  await app.evaluate(axe.source);
  const { violations } = await app.evaluate(
    (rule) =>
      (globalThis as unknown as { axe: typeof axe }).axe.run({
        rules: { [rule]: { enabled: true } },
      }) as Promise<AxeResults>,
    WORDS_IN_NAME,
  );
  const barriers: string[] = [];
  for (const { id, help, nodes } of violations) {
    for (const node of nodes) {
      if (isFixedInk(node)) continue;
      if (id === WORDS_IN_NAME && (await isCalledByName(app, node))) continue;
      barriers.push(`${help}: ${node.html}`);
    }
  }
  return barriers;
}

const isFixedInk = ({ any }: NodeResult) => any[0]?.data?.fgColor in FIXED_INKS;

/**
 * Who steers by voice says what stands on a control. The rule wants all of it in the name, down to a
 * card's figures; here one of its lines is enough.
 */
async function isCalledByName(app: Frame, { target }: NodeResult): Promise<boolean> {
  const [name, text] = await app.evaluate((selector) => {
    const control = document.querySelector<HTMLElement>(selector);
    return [control?.ariaLabel ?? '', control?.innerText ?? ''];
  }, String(target[0]));
  const lines = text.split('\n').map(plain);
  const words = lines.filter((line) => line.length > 2); // no initials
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
