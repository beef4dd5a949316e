import { useCallback, useEffect, useRef, useState } from 'react';

import { read } from '@/core/api/read';
import { messageOf } from '@/core/tools/useAction';
import type { DebtPaymentOrder } from '@/domain/money';
import { tell } from '@/driver/dispatch/unitCalls';
import { amountText } from '@/driver/kit/formats';

const PATH = '/driver/finance/debt-payment';
const POLL_MS = 5000;

/** The transfer may still come. */
export const isWaiting = (order: DebtPaymentOrder | null) =>
  order?.status === 'PENDING' || order?.status === 'REVIEW';

/** The dollars to pay, from what was typed; null when that is no amount of this debt. */
export function amountToPay(typed: string, debt: number): number | null {
  const text = (typed.trim() || amountText(debt)).replace(',', '.');
  const amount = Number(text);
  const isInCents = Math.abs(amount * 100 - Math.round(amount * 100)) <= 0.000001;
  return amount > 0 && amount <= debt && isInCents ? amount : null;
}

/** The order with which a driver pays a debt, followed until the service has seen the transfer. */
export function useDebtPayment(debt: number, onPaid: () => void) {
  const [order, setOrder] = useState<DebtPaymentOrder | null>(null);
  const [isLoaded, setIsLoaded] = useState(false);
  const [isCreating, setIsCreating] = useState(false);
  const [error, setError] = useState('');
  // One question at a time, whoever asks: two orders would be two transfers.
  const isAsking = useRef(false);
  const isMounted = useRef(false);
  const reportedId = useRef('');
  const latestOnPaid = useRef(onPaid);
  useEffect(() => {
    latestOnPaid.current = onPaid;
  });

  const ask = useCallback((path: string, body?: { amountUsd: number }) => {
    if (isAsking.current) return Promise.resolve();
    isAsking.current = true;
    const take = (answer: DebtPaymentOrder | null) => {
      if (!isMounted.current) return;
      const next = answer?.id ? answer : null;
      setOrder(next);
      setError('');
      if (next?.status !== 'PAID' || next.id === reportedId.current) return;
      reportedId.current = next.id;
      latestOnPaid.current();
    };
    // A repeated order answers with the open one.
    const answer = body
      ? tell<DebtPaymentOrder | null>(path, body)
      : read<DebtPaymentOrder | null>(path);
    return answer
      .then(take, (failure) => isMounted.current && setError(messageOf(failure)))
      .finally(() => {
        isAsking.current = false;
        if (isMounted.current) setIsLoaded(true);
      });
  }, []);

  const id = order?.id;
  const check = useCallback(() => ask(id ? `${PATH}/${encodeURIComponent(id)}` : PATH), [ask, id]);

  useEffect(() => {
    isMounted.current = true;
    void ask(PATH);
    return () => {
      isMounted.current = false;
    };
  }, [ask]);

  const status = order?.status;
  const mustPoll = isWaiting(order);
  useEffect(() => {
    if (!mustPoll) return undefined;
    const timer = setInterval(() => void check(), POLL_MS);
    return () => clearInterval(timer);
  }, [mustPoll, status, check]);

  async function create(typed: string) {
    if (isAsking.current) return;
    const amountUsd = amountToPay(typed, debt);
    if (amountUsd === null) {
      setError('Introduce un abono válido, hasta el total de tu deuda.');
      return;
    }
    setError('');
    setIsCreating(true);
    await ask(PATH, { amountUsd });
    setIsCreating(false);
  }

  return { order, isLoaded, isCreating, error, check, create };
}
