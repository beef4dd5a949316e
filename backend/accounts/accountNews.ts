import type { AccountEvent } from '../events';
import type { News } from '../push/news';

export const accountNews: News<AccountEvent> = {
  'password-changed': (messenger, { account }) =>
    messenger.tellOwner(account.id, {
      type: 'SECURITY',
      category: 'SECURITY',
      title: 'Tu contraseña cambió',
      message: 'Si no fuiste tú, recupera tu cuenta ahora.',
      actionPath: '/passenger/(tabs)/profile/security',
    }),

  'email-changed': (messenger, { account, former }) =>
    messenger.tellOwner(account.id, {
      type: 'SECURITY',
      category: 'SECURITY',
      title: 'Tu correo cambió',
      message: `Si no fuiste tú, toca “¿Olvidaste tu contraseña?”. Por siete días el código llegará a ${former}.`,
      actionPath: '/passenger/(tabs)/profile/security',
    }),

  'payout-account-changed': (messenger, { account }) =>
    messenger.tellEarner(account.id, {
      type: 'SECURITY',
      category: 'SECURITY',
      title: 'Tu cuenta de pago cambió',
      message: 'Si no fuiste tú, corrígela en Ganancias. Cambia también tu contraseña.',
      actionPath: '/passenger/(tabs)/profile/security',
    }),

  'service-notice': (messenger, { account, kind, title, message }) =>
    messenger.tellPassenger(account.id, { type: kind, category: 'SERVICE_NOTICE', title, message }),
};
