import { localDay } from '@/core/tools/localTime';
import type { IconName } from '@/core/ui/Icon';
import type { Notification } from '@/domain/messages';
import { DAY_MS, instantOf } from '@/domain/venezuelaTime';

type Kind = Pick<Notification, 'category'>;

const upper = (text: string | null | undefined) => (text ?? '').toUpperCase();

/** The filters above the list, with the categories that each one shows. A row may match several. */
export const NOTIFICATION_FILTERS = [
  { key: 'ALL', label: 'Todas', icon: 'apps-outline', takes: /^/ },
  { key: 'NOTICES', label: 'Avisos', icon: 'megaphone-outline', takes: /^SERVICE_NOTICE$/ },
  { key: 'TRIPS', label: 'Viajes', icon: 'car-sport-outline', takes: /SHARED_RIDE|REFERRAL/ },
  {
    key: 'BALANCE',
    label: 'Saldo',
    icon: 'wallet-outline',
    takes: /RECHARGES|PAYMENTS|FINANCING|SHARED_RIDE_(PAYMENT|REFUND)/,
  },
  { key: 'SUPPORT', label: 'Soporte', icon: 'help-buoy-outline', takes: /SUPPORT|SECURITY|OTHER/ },
  { key: 'ACCOUNT', label: 'Cuenta', icon: 'person-outline', takes: /ACCOUNT/ },
] as const satisfies readonly { key: string; label: string; icon: IconName; takes: RegExp }[];

export type NotificationFilter = (typeof NOTIFICATION_FILTERS)[number]['key'];

export function matchesFilter({ category }: Kind, filter: NotificationFilter): boolean {
  const { takes } = NOTIFICATION_FILTERS.find(({ key }) => key === filter) ?? { takes: /ACCOUNT/ };
  return takes.test(upper(category));
}

/** Service notices open in a dialog of their own. */
export const isServiceNotice = ({ category }: Kind) => category === 'SERVICE_NOTICE';

const INKS = {
  danger: { strong: 'danger', soft: 'dangerSoft' },
  warning: { strong: 'warning', soft: 'warningSoft' },
  green: { strong: 'green', soft: 'successSoft' },
  blue: { strong: 'blueText', soft: 'infoSoft' },
  teal: { strong: 'tealDark', soft: 'sky' },
} as const;

const visual = (icon: IconName, ink: keyof typeof INKS, label: string) => ({
  icon,
  label,
  ...INKS[ink],
});

export type CategoryVisual = ReturnType<typeof visual>;

const NOTICE_VISUALS: Record<string, CategoryVisual> = {
  DANGER: visual('warning-outline', 'danger', 'Aviso urgente'),
  WARNING: visual('alert-circle-outline', 'warning', 'Aviso importante'),
  SUCCESS: visual('checkmark-circle-outline', 'green', 'Comunicado'),
};

// The first match counts.
const CATEGORY_VISUALS: [RegExp, CategoryVisual][] = [
  [/^SERVICE_NOTICE$/, visual('megaphone-outline', 'blue', 'Comunicado')],
  [/^SHARED_RIDE_REFUND$/, visual('return-down-back', 'green', 'Devolución')],
  [/^(SHARED_RIDE_PAYMENT|PAYMENTS)$/, visual('wallet', 'teal', 'Pago')],
  [/SHARED_RIDE|REFERRAL/, visual('car-sport', 'blue', 'Viaje')],
  [/^RECHARGES$/, visual('add-circle', 'green', 'Recarga')],
  [/SUPPORT|SECURITY|OTHER/, visual('shield-checkmark', 'warning', 'Soporte')],
];

const IMPORTANT = visual('warning', 'danger', 'Importante');
const ACCOUNT = visual('person-circle', 'teal', 'Cuenta');

/**
 * The look of a row, by its category. For service notices and for categories without a look of
 * their own, it also depends on how serious the notification is.
 */
export function categoryVisual({ category, type }: Pick<Notification, 'category' | 'type'>) {
  const name = upper(category);
  const grave = name === 'SERVICE_NOTICE' ? NOTICE_VISUALS[upper(type)] : undefined;
  const known = CATEGORY_VISUALS.find(([pattern]) => pattern.test(name))?.[1];
  return grave ?? known ?? (/DANGER|WARNING/.test(type ?? '') ? IMPORTANT : ACCOUNT);
}

/** "Hace 5 min", or after a day the date in the phone's time zone. "" if the time is invalid. */
export function relativeTime(createdAt: string | null | undefined, now: number): string {
  if (!createdAt) return 'Ahora';
  const then = instantOf(createdAt);
  if (Number.isNaN(then)) return '';
  const minutes = Math.floor((now - then) / 60_000);
  if (minutes < 1) return 'Ahora';
  if (minutes < 60) return `Hace ${minutes} min`;
  if (now - then < DAY_MS) return `Hace ${Math.floor(minutes / 60)} h`;
  return localDay(createdAt);
}
