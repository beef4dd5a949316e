import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';

import { useRide } from '../live/rideContext';
import type { Planner } from './planner';
import type { PlanState } from './state';

export const PlannerContext = createContext<Planner | null>(null);

export function usePlanner(): Planner {
  const planner = useContext(PlannerContext);
  if (!planner) throw new Error('No planner runs above this piece.');
  return planner;
}

/** Selects what a component shows of the plan. It only renders again when that changes. */
export const usePlan = <Value>(select: (state: PlanState) => Value): Value =>
  useStore(usePlanner().store, useShallow(select));

export const usePlanActions = () => usePlanner().actions;

/** The message to show: the plan's or, if it has none, the ride's. */
export function useMessage(): string {
  const ofRide = useRide(({ message }) => message);
  return usePlan(({ message }) => message) || ofRide;
}
