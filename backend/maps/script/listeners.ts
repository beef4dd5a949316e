/** The base class of the library's objects, which all report events by name. */
export class Listened {
  private readonly listeners = new Map<string, Set<(event?: unknown) => void>>();

  addListener(name: string, listener: (event?: unknown) => void) {
    const all = this.listeners.get(name) ?? new Set();
    this.listeners.set(name, all.add(listener));
    return { remove: () => void all.delete(listener) };
  }

  emit(name: string, event?: unknown): void {
    for (const listener of Array.from(this.listeners.get(name) ?? [])) listener(event);
  }

  clearListeners(): void {
    this.listeners.clear();
  }
}
