import type { LegalDocumentType } from '@/domain/legal';

import type { Api } from '../http/server';
import type { LegalDocuments } from './documents';

const PAGES: Record<string, LegalDocumentType> = {
  '/legal/terminos': 'PASSENGER_TERMS',
  '/legal/privacidad': 'PRIVACY_POLICY',
};

/** The documents as pages that anybody can open, signed in or not. */
export function publicLegalPages(server: Api, legal: LegalDocuments): void {
  for (const [path, type] of Object.entries(PAGES)) {
    server.get(path, async (_request, reply) => {
      const { title, text } = legal.get(type);
      return reply.type('text/html; charset=utf-8').send(page(title, text));
    });
  }
}

const escape = (text: string) =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

const page = (title: string, text: string) => `<!doctype html>
<html lang="es">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escape(title)} · Kelto</title>
<style>
  :root { color-scheme: light dark }
  body { max-width: 40rem; margin: auto; padding: 1.5rem; font: 1rem/1.6 system-ui }
  main { white-space: pre-wrap }
</style>
<h1>${escape(title)}</h1>
<main>${escape(text)}</main>
`;
