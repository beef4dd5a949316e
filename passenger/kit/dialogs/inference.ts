/*
 * Derives the look of a dialog from its words, so that callers need not name a tone or an icon.
 * Both lookups take the first list entry with a matching word, so the order of the entries is
 * their priority.
 */
import type { AlertButton } from '@/device/system-alert/types';

/** A dialog's tone and icon follow from its title and buttons. */

export type AlertTone = 'info' | 'success' | 'warning' | 'danger';

/**
 * Stems cover several endings: 'guardad' matches both 'guardado' and 'guardadas'. A title with
 * 'error' and 'guardad' is a danger, since that entry comes first.
 */
const TONE_WORDS: [AlertTone, string[]][] = [
  [
    'danger',
    [
      'error',
      'no pudimos',
      'no se pudo',
      'inválid',
      'incorrect',
      'elimin',
      'cerrar cuenta',
      'fuera de cobertura',
    ],
  ],
  [
    'success',
    [
      'activad',
      'actualizad',
      'guardad',
      'enviad',
      'descargad',
      'listo',
      'complet',
      'éxito',
      'cerradas',
    ],
  ],
  [
    'warning',
    [
      'permiso',
      'revisa',
      'confirma',
      'limpiar',
      'sos',
      'contraseña corta',
      'no coinciden',
      'desactivar',
    ],
  ],
];

/**
 * Accents count in the comparison, hence both 'sesion', as in 'Sesiones', and 'sesión'.
 */
const SUBJECT_ICONS = [
  ['shield-checkmark-outline', ['sos']],
  ['camera-outline', ['foto']],
  ['finger-print-outline', ['biometr', 'biométr']],
  ['lock-closed-outline', ['contraseña', 'sesion', 'sesión']],
  ['location-outline', ['ubic', 'cobertura']],
] as const;

const TONE_ICONS = {
  success: 'checkmark-circle-outline',
  warning: 'warning-outline',
  danger: 'alert-circle-outline',
  info: 'information-circle-outline',
} as const;

/**
 * Only the title is lowercased, so the words in the lists must be lowercase already.
 */
const mentions = (title: string, words: readonly string[]) =>
  words.some((word) => title.toLowerCase().includes(word));

export function inferTone(title: string, buttons: readonly AlertButton[]): AlertTone {
  if (buttons.some(({ style }) => style === 'destructive')) return 'danger';
  return TONE_WORDS.find(([, words]) => mentions(title, words))?.[0] ?? 'info';
}

export function inferIcon(tone: AlertTone, title: string) {
  return SUBJECT_ICONS.find(([, words]) => mentions(title, words))?.[0] ?? TONE_ICONS[tone];
}
