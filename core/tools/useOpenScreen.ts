import { type Href, useNavigationContainerRef, useRouter } from 'expo-router';
import { useMemo } from 'react';

interface Screen {
  name: string;
  params?: Record<string, unknown>;
  state?: Screens;
}

interface Screens {
  key: string;
  type: string;
  index: number;
  routes: readonly Screen[];
}

/**
 * Screens that must stay open. Going back to a passenger's screen must not close the driver's
 * operation screen or the plan for a chosen vehicle, and going back to `home` must not close the
 * passenger's screens.
 */
const KEPT: Record<string, readonly string[]> = {
  passenger: ['operation', 'quick-request'],
  home: ['passenger'],
};

/**
 * Opens a screen by its address. If it is already open, it comes back as it was left, with the
 * parameters of the address. A new one would be empty, and cover what the user has filled in.
 */
export function useOpenScreen() {
  const router = useRouter();
  const navigation = useNavigationContainerRef();
  return useMemo(() => {
    /** Goes back towards a screen, as far as it is open. Returns whether it is in front now. */
    function bringBack(path: string): boolean {
      let parts = partsOf(path);
      const kept = KEPT[parts[0] ?? ''];
      // The router keeps all screens of the app inside its own first route.
      let screens = navigation.getRootState()?.routes[0]?.state as Screens | undefined;
      while (screens) {
        const { key: target, type, routes, index: front } = screens;
        const index = routes.findLastIndex((each) => leadsTo(each, parts));
        const screen = routes[index];
        if (!screen || routes.slice(index + 1).some(({ name }) => kept?.includes(name)))
          return false;
        const { name, params, state } = screen;
        const isTab = type === 'tab';
        // A tab that hasn't been opened yet has no screens.
        if (isTab && !state && index !== front) return false;
        if (index !== front) {
          navigation.dispatch(
            isTab
              ? { type: 'JUMP_TO', payload: { name, params }, target }
              : { type: 'POP', payload: { count: front - index }, target },
          );
        }
        parts = parts.slice(partsOf(name).length);
        screens = state;
      }
      return parts.length === 0;
    }

    function open(address: string): void {
      const [path = '', query] = address.split('?');
      if (!bringBack(path)) router.push(address as Href);
      else if (query) router.setParams(Object.fromEntries(new URLSearchParams(query)));
    }
    return { open, bringBack };
  }, [router, navigation]);
}

const partsOf = (path: string) => path.split('/').filter((part) => part && part !== 'index');

/**
 * A navigator's first screen has the name of its folder, and a name in brackets stands for an id.
 */
function leadsTo({ name, params, state }: Screen, parts: readonly string[]): boolean {
  const own = partsOf(name);
  return (
    (own.length === parts.length || (state !== undefined && own.length < parts.length)) &&
    own.every((part, at) => part === parts[at] || params?.[part.slice(1, -1)] === parts[at])
  );
}
