import type { OperationState } from './state';

/** How the screen's one-line messages look: by what they say, since the service writes some of them. */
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

type Message = Pick<OperationState, 'toast' | 'failure'>;

/** A refusal may be worded like good news: "Tu unidad no tiene un recorrido activo." */
export function lookOf({ toast, failure }: Message) {
  const look = resolveToastMeta(toast);
  return toast === failure && asksForNothing(look) ? LOOKS.danger : look;
}

/** A message that asks for nothing goes by itself; the others stay until they are read. */
export const leavesByItself = (message: Message): boolean =>
  asksForNothing(lookOf(message)) || message.toast.startsWith('Bajada registrada.');

const asksForNothing = ({ tone }: { tone: ToastTone }) => tone === 'success' || tone === 'info';
