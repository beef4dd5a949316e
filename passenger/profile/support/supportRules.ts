import { daysAgo, localDay } from '@/core/tools/localTime';
import type { IconName } from '@/core/ui/Icon';
import type { SupportTicket } from '@/domain/messages';

export type SupportCategory = SupportTicket['category'];

/** The categories of a case, and how the conversation in each of them starts. */
export const CATEGORIES: readonly {
  key: SupportCategory;
  label: string;
  icon: IconName;
  caseIcon?: IconName;
  greeting?: string;
  replies: readonly string[];
}[] = [
  {
    key: 'RECHARGES',
    label: 'Recargas',
    icon: 'wallet-outline',
    greeting:
      'Hola 👋 Ya tenemos tu consulta de recarga. Cuéntanos qué ocurrió o usa una respuesta rápida abajo.',
    replies: ['No veo mi recarga', 'Ya envié el comprobante', '¿Podrían revisar el pago?'],
  },
  {
    key: 'PAYMENTS',
    label: 'Pagos',
    icon: 'card-outline',
    greeting:
      'Hola 👋 Ya tenemos tu consulta de pago. Cuéntanos qué ocurrió y la revisamos contigo.',
    replies: [
      'No veo reflejado el pago',
      'Tengo un problema con el cobro',
      '¿Pueden revisar la transacción?',
    ],
  },
  {
    key: 'ROUTES',
    label: 'Viajes',
    icon: 'navigate-outline',
    caseIcon: 'car-sport-outline',
    greeting: 'Hola 👋 Estamos aquí para ayudarte con tu viaje. Cuéntanos qué pasó.',
    replies: [
      'Tuve un problema con un viaje',
      'El conductor no llegó',
      'Necesito ayuda con mi recogida',
    ],
  },
  {
    key: 'ACCOUNT',
    label: 'Cuenta',
    icon: 'person-outline',
    replies: [
      'No puedo entrar a mi cuenta',
      'Quiero actualizar mis datos',
      'Necesito ayuda de seguridad',
    ],
  },
  {
    key: 'OTHER',
    label: 'Otro',
    icon: 'help-circle-outline',
    replies: ['Necesito ayuda', '¿Pueden revisar este caso?', 'Quedo atento'],
  },
];

const GREETING =
  'Hola 👋 Soy el centro de ayuda Kelto. Cuéntanos qué necesitas y continuamos por aquí.';

/** The icon, greeting and quick replies for a conversation, by the category of its case. */
export function conversationOf(category?: string) {
  const known = CATEGORIES.find(({ key }) => key === category) ?? CATEGORIES.at(-1)!;
  return {
    icon: known.caseIcon ?? known.icon,
    greeting: known.greeting ?? GREETING,
    replies: [...known.replies, 'Gracias'],
  };
}

const STATUS_VISUALS = {
  RESOLVED: {
    label: 'Resuelto',
    icon: 'checkmark-circle',
    strong: 'green',
    soft: 'successSoft',
  },
  CLOSED: { label: 'Cerrado', icon: 'lock-closed', strong: 'muted', soft: 'surfaceAlt' },
  WAITING_CLIENT: {
    label: 'Tu respuesta',
    icon: 'mail-unread',
    strong: 'warning',
    soft: 'warningSoft',
  },
  IN_PROGRESS: { label: 'En atención', icon: 'time', strong: 'blueText', soft: 'infoSoft' },
  OPEN: { label: 'Abierto', icon: 'chatbubble-ellipses', strong: 'blueText', soft: 'infoSoft' },
} as const;

export const statusVisual = (status?: string) =>
  STATUS_VISUALS[status as SupportTicket['status']] ?? STATUS_VISUALS.OPEN;

export interface Draft {
  category: SupportCategory;
  subject: string;
  message: string;
  /** The ride that it is about. */
  rideId?: string;
}

export const EMPTY_DRAFT: Draft = { category: 'RECHARGES', subject: '', message: '' };

/** For a passenger who has paid in cash, while their driver hasn't confirmed it. */
export const missingCashDraft = (rideId: string): Draft => ({
  category: 'PAYMENTS',
  subject: 'Pago en efectivo sin confirmar',
  message: '',
  rideId,
});

export const canSend = ({ subject, message }: Draft) =>
  subject.trim().length >= 4 && message.trim().length >= 10;

/** The day on which a conversation started. */
export function dayLabel(value: string | undefined, now: number): string {
  if (!value) return 'Hoy';
  const days = daysAgo(value, now);
  return days === 0 ? 'Hoy' : days === 1 ? 'Ayer' : localDay(value);
}
