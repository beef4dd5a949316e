import { createContext, use } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';

import type { WebOperation } from '../operation';
import type { WebState } from '../state';

export const OperationContext = createContext<WebOperation | null>(null);

export function useOperation(): WebOperation {
  const operation = use(OperationContext);
  if (!operation) throw new Error('No operation runs above this piece.');
  return operation;
}

/**
 * Returns what a component shows. The component renders again only when that changes, and not every
 * second with the clock.
 */
export const useDay = <Value>(select: (state: WebState) => Value): Value =>
  useStore(useOperation().store, useShallow(select));

export const useActions = () => useOperation().actions;

export const isBusy = ({ busy }: WebState) => busy;
