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

/**
 * Returns what a component shows of the operation. The component renders again only when that
 * changes.
 */
export const useOperation = <Value>(select: (state: OperationState) => Value): Value =>
  useStore(useRunning().store, useShallow(select));

export const useActions = () => useRunning().actions;

/** Whether most buttons work. They need a connection, and are disabled while an action runs. */
export const isReady = ({ busy, online }: OperationState) => !busy && online;
