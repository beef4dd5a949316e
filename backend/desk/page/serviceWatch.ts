import { element } from './elements';
import { isWithoutApp, startApp, switchOff } from './phone';

const LOOK_MS = 1500;

/** Says when the service is away. An app that could not load then starts as soon as it is back. */
export function serviceNotice(): HTMLElement {
  const notice = element('p', { role: 'status' });

  async function look() {
    const answer = await fetch('/_desk/desk/page/phone.css', { cache: 'no-store' }).catch(
      () => null,
    );
    const isThere = answer?.ok === true;
    notice.textContent = isThere
      ? ''
      : 'El servicio no responde. El teléfono sigue en cuanto vuelva.';
    switchOff(isWithoutApp());
    // This page's address is the one of the app's last screen.
    if (isThere && isWithoutApp()) startApp(location.pathname + location.search + location.hash);
    setTimeout(look, LOOK_MS);
  }

  void look();
  return notice;
}
