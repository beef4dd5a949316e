import { objectRows } from '@/core/tools/rows';
import type { IconName } from '@/core/ui/Icon';
import type { DirectionsRoute, DirectionsStep } from '@/domain/directions';

import { measure, routeFigures } from '../directions';

/** The walk to the meeting point, as one instruction at a time. */

/** Who is this near, in a straight line, has arrived. */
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

/** An instruction without the markup that map services put into it. */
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

/** What to do now: the way is asked for anew as the passenger walks, so it is always the first step. */
export function currentNavigationStep(route: DirectionsRoute | null | undefined): NavigationStep {
  const [first] = navigationSteps(route);
  const { meters, seconds } = routeFigures(route);
  return first ?? { instruction: ONWARD, distanceMeters: meters, durationSeconds: seconds };
}

export interface WalkingInstruction {
  text: string;
  icon: IconName;
  /** To the next turn, as far as anybody knows. */
  meters: number;
}

/** The one thing to do on the way to the meeting point, which lies so far off in a straight line. */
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
