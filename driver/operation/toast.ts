/** The screen's one line of messages, and who speaks in it. */
export interface Toast {
  text: string;
  from: Speaker;
}

/**
 * A deed of the driver always speaks. Any other is heard only when what stands weighs no more: good news
 * of a deed has its few seconds, and why one failed stays until it is read. `map` is for a map that
 * can't lead at all, `way` for a single way, which its banner names too, `look` for the regular look.
 */
const WEIGHTS = { look: 0, way: 0, deed: 1, map: 2, failedDeed: 3 };
type Speaker = keyof typeof WEIGHTS;

const isHeard = (from: Speaker, standing: Toast | null) =>
  from === 'deed' || !standing || WEIGHTS[from] >= WEIGHTS[standing.from];

/** The part of the operation's store in which messages stand. */
interface Line {
  getState(): { toast: Toast | null };
  setState(next: { toast: Toast }): void;
}

/** Yields what was said, heard or not. */
export function speak({ getState, setState }: Line, from: Speaker, text: string): Toast {
  const toast = { text, from };
  if (isHeard(from, getState().toast)) setState({ toast });
  return toast;
}

/** How a message looks: by what it says, since the service writes some of them. */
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
  /pausad|cerrad|espera|recalculando|calculando|atenci[óo]n|ignorado|redistribuir[áa]/;
const SUCCESS =
  /confirmad|guardad|actualizad|agregado|avisamos|a bordo|liberada|habilitad|activ[oa]|reanudad|iniciad|finalizad|visible|enviada/;

export function resolveToastMeta(text: string) {
  const words = text.trim().toLowerCase();
  if (DANGER.test(words)) return LOOKS.danger;
  if (WARNING.test(words)) return LOOKS.warning;
  return SUCCESS.test(words) ? LOOKS.success : LOOKS.info;
}

/** A refusal may be worded like good news: "Tu unidad no tiene un recorrido activo." */
export function lookOf({ text, from }: Toast) {
  const look = resolveToastMeta(text);
  const isNews = from === 'deed' || from === 'way';
  return !isNews && asksForNothing(look) ? LOOKS.danger : look;
}

/** A message that asks for nothing goes by itself; the others stay until they are read. */
export const leavesByItself = (toast: Toast): boolean =>
  asksForNothing(lookOf(toast)) || toast.text.startsWith('Bajada registrada.');

const asksForNothing = ({ tone }: { tone: ToastTone }) => tone === 'success' || tone === 'info';
