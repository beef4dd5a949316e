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

interface Step {
  screens: Screens;
  index: number;
}

/** What stays open: a passenger's screen must not close the driver's operation, nor `home` a passenger's plan. */
const KEPT: Record<string, string> = { passenger: 'operation', home: 'passenger' };

/**
 * Opens a screen by its address. One that is open already comes back as it is, with what the address says
 * in addition: a second one would begin with nothing, over what somebody has filled in.
 */
export function useOpenScreen() {
  const router = useRouter();
  const navigation = useNavigationContainerRef();
  return useMemo(() => {
    /** True when it is in front now. */
    function bringBack(path: string): boolean {
      // The router keeps all screens of the app in a slot of its own.
      const root = navigation.getRootState()?.routes[0]?.state as Screens | undefined;
      const way = root && wayTo(root, partsOf(path));
      if (!way) return false;
      for (const { screens, index } of way) {
        const { key: target, type, routes } = screens;
        const { name, params } = routes[index]!;
        if (index === screens.index) continue;
        if (type === 'tab')
          navigation.dispatch({ type: 'JUMP_TO', payload: { name, params }, target });
        else
          navigation.dispatch({ type: 'POP', payload: { count: screens.index - index }, target });
      }
      return true;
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

/** From the outermost navigator to the screen; null when it isn't open, or lies below what must stay. */
function wayTo(root: Screens, path: readonly string[]): Step[] | null {
  const kept = KEPT[path[0] ?? ''];
  const way: Step[] = [];
  let screens: Screens | undefined = root;
  let parts = path;
  while (screens) {
    const index: number = screens.routes.findLastIndex((screen) => leadsTo(screen, parts));
    const screen: Screen | undefined = screens.routes[index];
    if (!screen) return null;
    if (screens === root && root.routes.slice(index + 1).some(({ name }) => name === kept))
      return null;
    // A tab that nobody has opened yet has no screens.
    if (screens.type === 'tab' && !screen.state && index !== screens.index) return null;
    way.push({ screens, index });
    parts = parts.slice(partsOf(screen.name).length);
    screens = screen.state;
  }
  return parts.length === 0 ? way : null;
}

/** A navigator's first screen has the name of its folder, and a name in brackets stands for an id. */
function leadsTo({ name, params, state }: Screen, parts: readonly string[]): boolean {
  const own = partsOf(name);
  return (
    (own.length === parts.length || (state !== undefined && own.length < parts.length)) &&
    own.every((part, at) => part === parts[at] || params?.[part.slice(1, -1)] === parts[at])
  );
}
