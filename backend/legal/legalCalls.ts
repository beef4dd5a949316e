import { Type } from '@sinclair/typebox';

import type { TermsType } from '@/domain/legal';

import type { Accounts } from '../accounts/accounts';
import { PUBLIC } from '../accounts/guard';
import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import { notFound } from '../refusal';
import { ConsentFields } from './consent';
import type { LegalDocuments } from './documents';

const TERMS: TermsType[] = ['PASSENGER_TERMS', 'DRIVER_TERMS'];

export function legalCalls(api: Api, legal: LegalDocuments, accounts: Accounts): void {
  const byType = { ...PUBLIC, schema: { params: Type.Object({ type: Id }) } };
  api.get('/legal/documents/:type', byType, async ({ params }) => {
    const document = legal.find(params.type);
    if (!document) throw notFound('No encontramos ese documento.');
    return document;
  });

  api.get('/legal/status', async ({ account }) =>
    TERMS.map((type) => {
      const { version, sha256 } = legal.get(type);
      return { type, accepted: legal.hasAccepted(account.accepted, type), version, sha256 };
    }),
  );

  api.post('/legal/accept', { schema: { body: ConsentFields } }, async ({ account, body }) => {
    const version = legal.versionOf(body.type, body);
    accounts.update(account, { accepted: { ...account.accepted, [body.type]: version } });
    return {};
  });
}
