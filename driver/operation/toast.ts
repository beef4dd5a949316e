/** The message in the screen's message bar, and where it comes from. */
export interface Toast {
  text: string;
  from: Speaker;
}

/**
 * Decides which message replaces another. The result of an `action` always does. Any other must
 * weigh at least as much as the message that is shown. So good news stays for its few seconds, and
 * the reason for a failure until it is read. `map` is for a map that can't guide at all, `way`
 * for a single refused route, which the map's banner also reports, and `look` for a failed refresh.
 */
const WEIGHTS = { look: 0, way: 0, action: 1, map: 2, failedAction: 3 };
type Speaker = keyof typeof WEIGHTS;

const isHeard = (from: Speaker, standing: Toast | null) =>
  from === 'action' || !standing || WEIGHTS[from] >= WEIGHTS[standing.from];

/** The part of the operation's store that holds the message. */
interface Line {
  getState(): { toast: Toast | null };
  setState(next: { toast: Toast }): void;
}

/** Returns the message, whether or not it is shown. */
export function speak({ getState, setState }: Line, from: Speaker, text: string): Toast {
  const toast = { text, from };
  if (isHeard(from, getState().toast)) setState({ toast });
  return toast;
}

/**
 * How a message looks. This depends on its text, since some messages are written by the service.
 */
export type ToastTone = 'info' | 'success' | 'warning' | 'danger';

const LOOKS = {
  info: { tone: 'info', icon: 'information-circle-outline', title: 'Kelto' },
  danger: { tone: 'danger', icon: 'alert-circle-outline', title: 'No se pudo completar' },
  warning: { tone: 'warning', icon: 'warning-outline', title: 'Atención' },
  success: { tone: 'success', icon: 'checkmark-circle-outline', title: 'Confirmación' },
} as const satisfies Record<ToastTone, { tone: ToastTone; icon: string; title: string }>;

const DANGER =
  /no pudimos|error|fall[óo]|no está disponible|necesitas conexión|sin conexión|sin gps|gps débil/;
const WARNING =
  /pausad|cerrad|espera(?!nza)|recalculando|calculando|atenci[óo]n|ignorado|redistribuir[áa]/;
const SUCCESS =
  /confirmad|guardad|actualizad|agregado|avisamos|a bordo|liberada|habilitad|activ[oa]|reanudad|iniciad|finalizad|visible|enviada/;

export function resolveToastMeta(text: string) {
  const words = text.trim().toLowerCase();
  if (DANGER.test(words)) return LOOKS.danger;
  if (WARNING.test(words)) return LOOKS.warning;
  return SUCCESS.test(words) ? LOOKS.success : LOOKS.info;
}

/**
 * A failure never looks like good news, even if it is worded like it: "Tu unidad no tiene un
 * recorrido activo."
 */
export function lookOf({ text, from }: Toast) {
  const look = resolveToastMeta(text);
  const isNews = from === 'action' || from === 'way';
  return !isNews && asksForNothing(look) ? LOOKS.danger : look;
}

/**
 * Whether the message disappears by itself. Those that need the driver's attention stay until they
 * are read.
 */
export const leavesByItself = (toast: Toast): boolean =>
  asksForNothing(lookOf(toast)) || toast.text.startsWith('Bajada registrada.');

const asksForNothing = ({ tone }: { tone: ToastTone }) => tone === 'success' || tone === 'info';
