import type { Account } from './account';

export type NoticeKind = 'DANGER' | 'WARNING' | 'SUCCESS' | 'INFO';

export type AccountEvent =
  | { type: 'password-changed'; account: Account }
  | { type: 'service-notice'; account: Account; kind: NoticeKind; title: string; message: string };
