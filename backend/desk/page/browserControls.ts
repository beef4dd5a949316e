const page = globalThis as { keltoPhone?: Record<string, object> };

/** Publishes controls for this browser, under the names that the simulated phones use. */
export function publish<Controls extends object>(capability: string, controls: Controls): void {
  page.keltoPhone = { ...page.keltoPhone, [capability]: controls };
}

// With the stored token, the control beside the page can ask the service as the signed-in account.
publish('secureStore', { read: async (key: string) => localStorage.getItem(`secure:${key}`) });
