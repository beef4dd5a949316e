import { objectRows } from '@/core/tools/rows';
import type { IconName } from '@/core/ui/Icon';
import type { DirectionsRoute, DirectionsStep } from '@/domain/directions';

import { measure, routeFigures } from '../directions';

/** The walk to the meeting point, one instruction at a time. */

/** A passenger within this distance, in a straight line, has reached the meeting point. */
export const PICKUP_ARRIVAL_METERS = 35;

const ONWARD = 'Continúa hacia el punto Kelto';

export interface NavigationStep {
  instruction: string;
  distanceMeters: number;
  durationSeconds: number;
  polyline?: string;
}

const ENTITIES: [RegExp, string][] = [
  [/&nbsp;/gi, ' '],
  [/&amp;/gi, '&'],
  [/&quot;/gi, '"'],
  [/&#39;/g, "'"],
];

/** Removes the markup that map services put into an instruction. */
export function cleanNavigationInstruction(value: unknown): string {
  const text = String(value || '').replace(/<[^>]*>/g, ' ');
  return ENTITIES.reduce((clean, [entity, sign]) => clean.replace(entity, sign), text)
    .replace(/\s+/g, ' ')
    .trim();
}

export function navigationSteps(route: DirectionsRoute | null | undefined): NavigationStep[] {
  const steps: unknown = route?.legs?.[0]?.steps;
  return Array.isArray(steps) ? steps.map(stepOf) : [];
}

function stepOf(step: unknown): NavigationStep {
  const [{ instruction, distance, duration, polyline } = {}] = objectRows<Partial<DirectionsStep>>([
    step,
  ]);
  return {
    instruction: cleanNavigationInstruction(instruction) || ONWARD,
    distanceMeters: measure(distance),
    durationSeconds: measure(duration),
    ...(typeof polyline === 'string' && { polyline }),
  };
}

/**
 * The current step. It is always the first one, since the route is loaded again as the passenger
 * walks.
 */
export function currentNavigationStep(route: DirectionsRoute | null | undefined): NavigationStep {
  const [first] = navigationSteps(route);
  const { meters, seconds } = routeFigures(route);
  return first ?? { instruction: ONWARD, distanceMeters: meters, durationSeconds: seconds };
}

export interface WalkingInstruction {
  text: string;
  icon: IconName;
  /** The distance to the next turn or, if that is unknown, to the meeting point. */
  meters: number;
}

/**
 * What the passenger should do next on the way to the meeting point. `straightMeters` is the
 * distance to it in a straight line, for when there is no route.
 */
export function walkingInstruction(
  route: DirectionsRoute | null | undefined,
  straightMeters: number,
  isAtMeetingPoint: boolean,
): WalkingInstruction {
  const step = currentNavigationStep(route);
  const text = isAtMeetingPoint ? 'Llegaste al punto de encuentro' : step.instruction;
  const meters = step.distanceMeters || routeFigures(route).meters || straightMeters;
  return { text, icon: navigationIcon(text), meters };
}

const TURN = /gira|dobla|turn/;
const ICONS: [IconName, RegExp[]][] = [
  ['arrow-back', [TURN, /izquierda|left/]],
  ['arrow-forward', [TURN, /derecha|right/]],
  ['sync', [/rotonda|glorieta|roundabout/]],
  ['location', [/destino|punto kelto|llegaste|arrive/]],
];

export function navigationIcon(instruction: string): IconName {
  const text = cleanNavigationInstruction(instruction).toLowerCase();
  return ICONS.find(([, words]) => words.every((word) => word.test(text)))?.[0] ?? 'arrow-up';
}

export function formatWalkingDistance(meters: number | null | undefined): string {
  const distance = Math.max(0, meters || 0);
  if (distance < 1000) return `${Math.round(distance / 10) * 10} m`;
  if (distance < 10_000) return `${(Math.round(distance / 100) / 10).toFixed(1)} km`;
  return `${Math.round(distance / 1000)} km`;
}
