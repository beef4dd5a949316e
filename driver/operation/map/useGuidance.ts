import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';

import { useKeltoNavigationController } from '@/core/guidance/session';
import type { GuidanceController } from '@/device/navigation-map/types';

import { createGuidance, type GuidanceInputs } from './guidance';

/** Runs the navigator while the map is shown. */
export function useGuidance(inputs: GuidanceInputs, view: GuidanceController | null) {
  const latest = useRef(inputs);
  latest.current = inputs;
  const [guidance] = useState(() => createGuidance(() => latest.current));
  const state = useStore(guidance.store);
  const controller = useKeltoNavigationController();

  useEffect(() => (controller ? guidance.start(controller) : undefined), [guidance, controller]);

  const { plan, live } = inputs;
  const planId = plan?.id;
  // A route is checked against the vehicle's position. Without one, even the best route would be
  // refused.
  const canJudge = live !== null || planId === undefined;
  const { ready, positionSeen, retries } = state;
  useEffect(() => {
    if (!controller || !view || !ready || !positionSeen || !canJudge) return undefined;
    return guidance.apply(controller, view);
  }, [guidance, controller, view, ready, positionSeen, canJudge, planId, retries]);

  return { ...state, retry: guidance.retry };
}
