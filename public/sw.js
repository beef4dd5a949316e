/**
 * Receives the pushes of the browser build: shows each one and tells the open pages about it. It
 * keeps no copy of the app's files, so that a new version is there with the next load.
 */

self.addEventListener('install', () => self.skipWaiting());
// Without this the page that has just installed the worker would hear nothing until its next load.
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

self.addEventListener('push', (event) => {
  const payload = readPayload(event.data);
  event.waitUntil(
    Promise.all([
      self.registration.showNotification(payload.title || 'Kelto', {
        body: payload.body || '',
        data: payload,
        silent: payload.silent === true,
        // One that is still shown with the same tag makes room, and the browser sounds again.
        ...(payload.tag && { tag: payload.tag, renotify: true }),
      }),
      openPages().then((pages) => pages.forEach((page) => tell(page, payload, 'received'))),
    ]),
  );
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(open(event.notification.data || {}));
});

/** One page goes where the notification leads; other tabs stay as they are. */
async function open(payload) {
  const [page] = await openPages();
  if (!page) {
    if (payload.targetMode === 'driver') return self.clients.openWindow('/home');
    // Opens the planner. If the notification asks for a rating, the planner shows it. Reservations
    // have a screen of their own.
    const asked = /^\/passenger\/\(tabs\)(\/(routes|profile\/scheduled-rides)\?.+)/.exec(
      payload.actionPath || '',
    );
    return self.clients.openWindow(`/passenger${asked ? asked[1] : '/routes'}`);
  }
  tell(page, payload, 'opened');
  return page.focus();
}

/** The pages that this worker controls, the one last used first. */
const openPages = () => self.clients.matchAll({ type: 'window' });

const tell = (page, payload, interaction) =>
  // A worker's pages share its origin: their postMessage takes no target.
  // oxlint-disable-next-line unicorn/require-post-message-target-origin
  page.postMessage({ kind: 'KELTO_WEB_PUSH', payload: { ...payload, interaction } });

function readPayload(data) {
  try {
    return data.json() || {};
  } catch {
    return {};
  }
}
