import { isInBolivars } from '@/domain/tripPayment';

import { rememberedRidePayment } from '../payment/paymentMethods';
import { coversTotal, fareFigures, isQuoteValid, needsPickupChoice } from './quoteFigures';
import type { PlanState, Step } from './state';

interface Header {
  eyebrow: string;
  title: string;
  subtitle: string;
}

const header = (eyebrow: string, title: string, subtitle: string): Header => ({
  eyebrow,
  title,
  subtitle,
});

const PLANNED: Record<Step, Header> = {
  1: header('RUTA', 'Revisa tu ruta', 'Confirma salida y destino antes de continuar.'),
  2: header(
    'CONFIGURA',
    'Arma tu viaje',
    'Configura tu viaje. KELTO verificará la tarifa de cada opción.',
  ),
  3: header('PAGO', 'Forma de pago', 'Selecciona cómo vas a pagar este viaje.'),
  4: header('CONFIRMACIÓN', 'Confirma tu Kelto', 'Revisa todo antes de buscar un conductor.'),
};

const DIRECT: Record<Step, Header> = {
  1: header('DESTINO', 'Confirma tu bajada', 'Destino elegido para este vehículo.'),
  2: header(
    'PUESTOS Y RECOGIDA',
    'Solicitar puestos',
    'Confirma los puestos y cómo llegarás al trayecto.',
  ),
  3: header('PAGO', 'Forma de pago', 'Selecciona cómo pagarás los puestos.'),
  4: header(
    'CONFIRMACIÓN',
    'Confirmar solicitud',
    'La solicitud se enviará únicamente al vehículo elegido.',
  ),
};

const QUICK = header('SOLICITUD RÁPIDA', 'Solicitar puestos', 'Elige tus puestos y cómo pagar.');

export function wizardHeader({ step, isDirect, params }: PlanState): Header {
  if (isDirect && params.quickFlexible) return QUICK;
  return (isDirect ? DIRECT : PLANNED)[step];
}

/**
 * Whether the passenger can go through the steps of the request. They need a destination and,
 * except with a free drop-off, a route to it.
 */
export const wizardIsOpen = ({ destination, route, params, stage }: PlanState): boolean =>
  destination !== null && (route !== null || params.quickFlexible) && stage === 'READY';

/** Why the button of the second step is disabled. Shown before anybody presses it. */
export const pickupIsMissing = (state: PlanState): string =>
  isQuoteValid(state) && needsPickupChoice(state)
    ? 'Elige cómo quieres que Kelto te recoja para continuar.'
    : '';

interface Move {
  step?: Step;
  message?: string;
}

/** Where "Continuar" leads, or why the passenger can't continue. */
export function nextStep(state: PlanState): Move {
  const { step, paymentMethod } = state;
  if (!wizardIsOpen(state)) return {};
  if (step === 1) return { step: 2 };
  if (step === 2) {
    if (!isQuoteValid(state)) return { message: 'Verifica la cotización antes de continuar.' };
    const message = pickupIsMissing(state);
    return message ? { message } : { step: 3 };
  }
  if (step === 4) return {};
  if (!isQuoteValid(state)) {
    return { step: 2, message: 'La cotización venció o cambió. Verifícala nuevamente.' };
  }
  const { rate, total } = fareFigures(state);
  if (!rememberedRidePayment(paymentMethod)) {
    return { message: 'Elige una forma de pago para continuar.' };
  }
  if (isInBolivars(paymentMethod) && rate === null) {
    return {
      message:
        'No pudimos obtener la tasa BCV vigente. Intenta nuevamente antes de pagar en bolívares.',
    };
  }
  if (paymentMethod === 'KELTO_BALANCE' && !coversTotal(state, total)) {
    return { message: 'Tu Saldo Kelto no alcanza para este viaje. Elige otra forma de pago.' };
  }
  return { step: 4 };
}
