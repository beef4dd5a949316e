import { readFileSync } from 'node:fs';
import path from 'node:path';

import { webPush } from '.';

const payload = { userId: '7', targetMode: 'driver', title: 'Pasajero asignado', body: 'Centro' };

test('only messages from the worker that controls the page are passed on', () => {
  const controller = {};
  const container = Object.assign(new EventTarget(), { controller });
  Object.assign(navigator, { serviceWorker: container });
  const post = (source: object | null, data: string) =>
    container.dispatchEvent(Object.assign(new Event('message'), { source, data }));

  const heard: unknown[] = [];
  const stop = webPush.onWorkerMessage((message) => heard.push(message));
  post(controller, 'ours');
  post({}, 'another worker');
  post(null, 'nobody');
  stop();
  post(controller, 'too late');
  expect(heard).toEqual(['ours']);
});

describe('the service worker', () => {
  const page = () => ({ postMessage: jest.fn(), focus: jest.fn() });
  const shown = jest.fn();
  const openWindow = jest.fn();
  let pages: ReturnType<typeof page>[];

  /** Runs the script as the browser does, and sends it one event. */
  async function happens(type: string, event: object) {
    const handlers: Record<string, (event: object) => void> = {};
    const worker = {
      addEventListener: (name: string, handler: (event: object) => void) => {
        handlers[name] = handler;
      },
      registration: { showNotification: shown },
      clients: { matchAll: async () => pages, openWindow },
    };
    const script = readFileSync(path.join(process.cwd(), 'public/sw.js'), 'utf8');
    // oxlint-disable-next-line no-new-func
    new Function('self', script)(worker);
    const work: unknown[] = [];
    handlers[type]?.({ ...event, waitUntil: (promise: unknown) => work.push(promise) });
    await Promise.all(work);
  }
  const click = (data: object = payload) =>
    happens('notificationclick', { notification: { data, close() {} } });
  const message = (interaction: string) => ({
    kind: 'KELTO_WEB_PUSH',
    payload: { ...payload, interaction },
  });

  beforeEach(() => {
    jest.clearAllMocks();
    pages = [page(), page()];
  });

  test('shows a push and tells every open page', async () => {
    await happens('push', { data: { json: () => payload } });
    expect(shown).toHaveBeenCalledWith(
      'Pasajero asignado',
      expect.objectContaining({ body: 'Centro', data: payload }),
    );
    for (const each of pages) expect(each.postMessage).toHaveBeenCalledWith(message('received'));
  });

  test('a push with a tag replaces the last one, and makes a sound again', async () => {
    await happens('push', { data: { json: () => ({ ...payload, tag: 'kelto-solicitud' }) } });
    expect(shown).toHaveBeenCalledWith(
      'Pasajero asignado',
      expect.objectContaining({ tag: 'kelto-solicitud', renotify: true }),
    );
  });

  test.each([true, false])('a push with "silent": %s', async (silent) => {
    await happens('push', { data: { json: () => ({ ...payload, silent }) } });
    expect(shown).toHaveBeenCalledWith('Pasajero asignado', expect.objectContaining({ silent }));
  });

  test('a push that can’t be read is still shown, since the browser requires it', async () => {
    await happens('push', { data: null });
    expect(shown).toHaveBeenCalledWith('Kelto', expect.anything());
  });

  test('a click is passed to one open page, or opens a new one', async () => {
    await click();
    expect(pages[0]?.postMessage).toHaveBeenCalledWith(message('opened'));
    expect(pages[0]?.focus).toHaveBeenCalled();
    expect(pages[1]?.postMessage).not.toHaveBeenCalled();

    pages = [];
    await click();
    expect(openWindow).toHaveBeenCalledWith('/home');
    for (const path of ['/routes?rate=viaje-1', '/profile/scheduled-rides?reservation=r-1']) {
      await click({ targetMode: 'passenger', actionPath: `/passenger/(tabs)${path}` });
      expect(openWindow).toHaveBeenLastCalledWith(`/passenger${path}`);
    }
  });
});
