import { button, element, group, radios } from './elements';
import { driverMessages, passengerMessages } from './messages';
import type { Example } from './messages';
import { controls, follow } from './phone';
import { askAsPhone } from './service';

const MODES = [
  { value: 'passenger', text: 'Para pasajeros' },
  { value: 'driver', text: 'Para conductores' },
];

/**
 * Sends example notifications to this phone only, and lists those that it shows, which can be
 * tapped.
 */
export function notificationGroup(): HTMLElement {
  const note = element('p', { role: 'status' });
  const examples = (messages: Example[]) =>
    element(
      'div',
      { className: 'pairs' },
      ...messages.map((message) =>
        button(message.name, async () => {
          note.textContent = await receive(message);
        }),
      ),
    );
  const toPassenger = examples(passengerMessages);
  const toDriver = examples(driverMessages);
  const show = (mode: string) => {
    toPassenger.hidden = mode !== 'passenger';
    toDriver.hidden = mode !== 'driver';
  };
  const mode = location.hostname.startsWith('driver') ? 'driver' : 'passenger';
  show(mode);

  const audience = radios('audience', MODES, mode, show);
  return group('Notificaciones', audience.row, toPassenger, toDriver, note, shownList());
}

/** Sends the example to the phone. Returns the reason if the phone doesn't show it. */
async function receive({ title, body, data }: Example): Promise<string> {
  const unit = data.targetMode === 'DRIVER' && { unitId: await ownUnit() };
  const phone = controls('notifications');
  if (!phone) return '';
  const received = phone.receive({ title, body, data: { ...data, ...unit } });
  if (phone.shown().some(({ id }) => id === received)) return '';
  return phone.permission() === 'granted'
    ? 'La app abierta la recibió sin mostrarla.'
    : 'Falta el permiso: el teléfono no la muestra.';
}

/** The unit for a driver's message: that of the signed-in driver, or else the demo driver's. */
async function ownUnit(): Promise<string> {
  const driver = await askAsPhone<{ units: { id: string }[] }>('/driver/me');
  return driver?.units[0]?.id ?? 'unidad-mixta';
}

function shownList(): HTMLElement {
  const list = element('ul', { className: 'notifications', ariaLabel: 'En el teléfono' });
  const clear = button('Borrar todas', () => controls('notifications')?.clear());
  let drawn = '';
  follow(() => {
    const shown = controls('notifications')?.shown() ?? [];
    const ids = shown.map(({ id }) => id).join();
    // Drawing the same list again would take the keyboard's focus out of it.
    if (ids === drawn) return;
    drawn = ids;
    clear.hidden = shown.length === 0;
    list.replaceChildren(
      ...shown.map(({ id, title, body }) => {
        const row = button(title ?? '', () => controls('notifications')?.tap(id));
        row.append(element('small', {}, body ?? ''));
        return element('li', {}, row);
      }),
    );
  });
  clear.hidden = true;
  return element('div', { className: 'stack' }, list, clear);
}
