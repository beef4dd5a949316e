import type { Mail } from '../../accounts/outbox';
import { element, group } from './elements';

const READ_MS = 1500;
const SHOWN = 3;
/** A code is shown for this long. */
const SHOWN_MS = 600_000;

/**
 * The codes of e-mails that this machine doesn't really send. They are shown above everything else.
 */
export function mailGroup(): HTMLElement {
  const list = element('ul', { className: 'codes' });
  const made = group('Códigos enviados por correo', list);
  made.hidden = true;
  let drawn = '';

  async function read() {
    if (document.hidden) return;
    const answer = await fetch('/dev/outbox').catch(() => null);
    const mails: Mail[] = answer?.ok ? await answer.json() : [];
    const isRecent = ({ at }: Mail) => Date.now() - Date.parse(at) < SHOWN_MS;
    const last = mails.filter(isRecent).slice(-SHOWN).toReversed();
    // Drawing the same codes again would undo the selection of one that is about to be copied.
    if (JSON.stringify(last) === drawn) return;
    drawn = JSON.stringify(last);
    made.hidden = last.length === 0;
    list.replaceChildren(
      ...last.map(({ code, email }) => element('li', {}, element('strong', {}, code), email)),
    );
  }

  void read();
  setInterval(read, READ_MS);
  return made;
}
