import type { IconName } from '@/core/ui/Icon';
import type { SessionUser } from '@/domain/session';

import { isApproved, type KnownApplication } from '../knownApplication';

/** The statuses of an application, as the status screen shows them. */

interface StatusLook {
  icon: IconName;
  badge: string;
  title: string;
  text: string;
  /** Colours on the navy card: the same in both themes. */
  tint: string;
  badgeColor: string;
  badgeInk: string;
}

const LIME = { tint: '#B6F000', badgeColor: '#DFFF4A', badgeInk: '#071E46' };
const AMBER = { tint: '#FFD88A', badgeColor: '#FFF2D3', badgeInk: '#80540B' };

export const STATUSES = {
  NOT_STARTED: {
    icon: 'car-sport-outline',
    badge: 'SIN INICIAR',
    title: 'Conduce con Kelto',
    text: 'Completa tus datos, registra tu vehículo y envía los documentos para solicitar la modalidad conductor.',
    ...LIME,
  },
  DRAFT: {
    icon: 'document-text-outline',
    badge: 'EN PROCESO',
    title: 'Continúa tu registro',
    text: 'Tu solicitud está guardada. Completa los datos y documentos pendientes para enviarla a revisión.',
    ...LIME,
  },
  SUBMITTED: {
    icon: 'paper-plane-outline',
    badge: 'ENVIADA',
    title: 'Solicitud recibida',
    text: 'Kelto recibió tu postulación. Puedes consultar aquí cuando cambie su estado.',
    tint: '#89C4FF',
    badgeColor: '#DCEEFF',
    badgeInk: '#114C87',
  },
  UNDER_REVIEW: {
    icon: 'time-outline',
    badge: 'EN REVISIÓN',
    title: 'Estamos revisando tus datos',
    text: 'Estamos verificando la información y los documentos que enviaste.',
    ...AMBER,
  },
  CHANGES_REQUIRED: {
    icon: 'create-outline',
    badge: 'CORRECCIÓN PENDIENTE',
    title: 'Hay información por corregir',
    text: 'Revisa las observaciones del equipo Kelto y actualiza tu postulación.',
    ...AMBER,
  },
  APPROVED: {
    icon: 'checkmark-circle-outline',
    badge: 'APROBADA',
    title: 'Ya puedes conducir',
    text: 'Tu perfil de conductor está aprobado. Entra y comienza a utilizar Kelto.',
    tint: '#A9F7C7',
    badgeColor: '#DEF8EA',
    badgeInk: '#187D4B',
  },
  REJECTED: {
    icon: 'close-circle-outline',
    badge: 'NO APROBADA',
    title: 'No pudimos aprobar tu solicitud',
    text: 'Consulta las observaciones del equipo de Kelto para conocer el motivo.',
    tint: '#FFB4BB',
    badgeColor: '#FFE4E6',
    badgeInk: '#AC3340',
  },
  /** The service didn't answer, and the account doesn't know the status either. */
  UNKNOWN: {
    icon: 'cloud-offline-outline',
    badge: 'NO DISPONIBLE',
    title: 'No pudimos consultar tu solicitud',
    text: 'Comprueba tu conexión e intenta actualizar el estado de tu postulación.',
    ...AMBER,
  },
} as const satisfies Record<string, StatusLook>;

export type DriverApplicationStatus = keyof typeof STATUSES;

export function normalizeStatus(status: unknown, isUnanswered: boolean): DriverApplicationStatus {
  const name = String(status ?? '').toUpperCase();
  if (Object.hasOwn(STATUSES, name)) return name as DriverApplicationStatus;
  return isUnanswered ? 'UNKNOWN' : 'NOT_STARTED';
}

/**
 * The status from the service. Until it has answered, the one that came with the signed-in account.
 */
export const shownStatus = (
  answer: KnownApplication | undefined,
  user: SessionUser | null,
  isUnanswered: boolean,
): DriverApplicationStatus =>
  answer && isApproved(answer)
    ? 'APPROVED'
    : normalizeStatus(answer?.status || user?.driverApplication?.status, isUnanswered);

const SENT: readonly DriverApplicationStatus[] = [
  'SUBMITTED',
  'UNDER_REVIEW',
  'CHANGES_REQUIRED',
  'APPROVED',
  'REJECTED',
];

interface StepState {
  isDone: boolean;
  isCurrent: boolean;
}

/**
 * How far the documents and their review have come. The first step, the account, is always done.
 */
export function progressOf(status: DriverApplicationStatus) {
  const isSent = SENT.includes(status);
  const isDecided = status === 'APPROVED' || status === 'REJECTED';
  const documents: StepState = {
    isDone: isSent,
    isCurrent: status === 'NOT_STARTED' || status === 'DRAFT',
  };
  const review: StepState = { isDone: isDecided, isCurrent: isSent && !isDecided };
  return { documents, review, counter: `${isDecided ? 3 : isSent ? 2 : 1} de 3` };
}

export interface NextStep {
  label: string;
  leadsTo: 'home' | 'form' | 'correction';
}

/** What the user can do next, or null if there is nothing. */
export function nextStep(
  status: DriverApplicationStatus,
  answer: KnownApplication | undefined,
): NextStep | null {
  switch (status) {
    case 'APPROVED':
      return { label: 'Comenzar a conducir', leadsTo: 'home' };
    case 'CHANGES_REQUIRED':
    case 'REJECTED': {
      const isAllowed =
        answer?.canResubmit === true || answer?.application?.allowResubmit !== false;
      return isAllowed ? { label: 'Corregir postulación', leadsTo: 'correction' } : null;
    }
    case 'DRAFT':
      return { label: 'Continuar postulación', leadsTo: 'form' };
    case 'NOT_STARTED':
      return { label: 'Completar postulación', leadsTo: 'form' };
    default:
      return null;
  }
}

export function greetingFor(name: string | undefined): string {
  const [first] = (name ?? '').trim().split(/\s+/);
  return first ? `Hola, ${first}` : 'Tu modalidad de conductor';
}

/** The height of the picture, which is smaller where there is little room. */
export function pictureHeight({ width, height }: { width: number; height: number }): number {
  if (height < 730 || width > height) return 142;
  return Math.min(218, Math.max(166, Math.round(height * 0.24)));
}
