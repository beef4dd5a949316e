const page = globalThis as { keltoPhone?: Record<string, object> };

/** Publishes what a hand can do to this browser, under the names that the simulated phones use. */
export function publish<Controls extends object>(capability: string, controls: Controls): void {
  page.keltoPhone = { ...page.keltoPhone, [capability]: controls };
}

// The control asks the service in the name of who is signed in.
publish('secureStore', { read: async (key: string) => localStorage.getItem(`secure:${key}`) });
