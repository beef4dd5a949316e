import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';

import type { Operation } from '../operation';
import type { OperationState } from '../state';

export const OperationContext = createContext<Operation | null>(null);

function useRunning(): Operation {
  const operation = useContext(OperationContext);
  if (!operation) throw new Error('No operation runs above this piece.');
  return operation;
}

/** What a piece shows of the operation; it is drawn again only when that changes. */
export const useOperation = <Value>(select: (state: OperationState) => Value): Value =>
  useStore(useRunning().store, useShallow(select));

export const useActions = () => useRunning().actions;

/** Most of what a driver can press needs the service, and rests while something runs. */
export const isReady = ({ busy, online }: OperationState) => !busy && online;
