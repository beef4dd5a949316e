import { element } from './elements';
import { firstAddress, isWithoutApp, onStart, startApp, switchOff } from './phone';

const AGAIN_MS = 1500;

/**
 * Says when the service is unavailable. If the app couldn't load because of that, it starts as soon
 * as the service is back.
 */
export function serviceNotice(): HTMLElement {
  const notice = element('p', { role: 'status' });

  function show(isThere: boolean) {
    notice.textContent = isThere
      ? ''
      : 'El servicio no responde. El teléfono sigue en cuanto vuelva.';
    switchOff(isWithoutApp());
    if (isThere && isWithoutApp()) startApp(firstAddress());
  }

  let connection: EventSource;
  let timer = 0;

  /**
   * The service holds this connection while it runs, so its end means that the service has stopped.
   */
  function listen() {
    connection = new EventSource('/_desk/connection');
    connection.addEventListener('open', () => show(true));
    connection.addEventListener('error', lose);
  }
  function lose() {
    connection.close();
    show(false);
    clearTimeout(timer);
    timer = window.setTimeout(listen, AGAIN_MS);
  }

  listen();
  onStart(() => (isWithoutApp() ? lose() : switchOff(false)));
  return notice;
}
