import type { Mail } from '../../accounts/mailedCodes';
import { element, group } from './elements';

const READ_MS = 3000;
const SHOWN = 3;

/** No mail leaves this machine: the codes that a person waits for arrive here. */
export function mailGroup(): HTMLElement {
  const list = element('ul');
  const made = group('Correos', list);
  made.hidden = true;

  async function read() {
    if (document.hidden) return;
    const answer = await fetch('/dev/outbox').catch(() => null);
    const mails: Mail[] = answer?.ok ? await answer.json() : [];
    made.hidden = mails.length === 0;
    list.replaceChildren(
      ...mails
        .toSorted((a, b) => (a.at < b.at ? 1 : -1))
        .slice(0, SHOWN)
        .map(({ code, email }) => element('li', {}, element('strong', {}, code), ` ${email}`)),
    );
  }

  void read();
  setInterval(read, READ_MS);
  return made;
}
