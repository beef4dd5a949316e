import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';

import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { keepAnswer } from '@/core/data/keepAnswer';
import { driverQueries } from '@/core/data/queryClient';
import { isOutdated } from '@/core/data/useFailure';
import { useAction } from '@/core/tools/useAction';
import type { DebtPaymentOrder } from '@/domain/money';
import { amountText } from '@/driver/kit/formats';

type Order = DebtPaymentOrder | null;

const PATH = '/driver/finance/debt-payment';
const POLL_MS = 5000;
const KEY = ['debt-payment'];

/** Whether the order is open: its transfer is awaited or under review. */
export const isWaiting = (order: Order) =>
  order?.status === 'PENDING' || order?.status === 'REVIEW';

/** The amount to pay in dollars: what was typed, or the whole debt. Null if it isn't valid. */
export function amountToPay(typed: string, debt: number): number | null {
  const text = (typed.trim() || amountText(debt)).replace(',', '.');
  const amount = Number(text);
  const isInCents = Math.abs(amount * 100 - Math.round(amount * 100)) <= 0.000001;
  return amount > 0 && amount <= debt && isInCents ? amount : null;
}

const orderIn = (answer: Order): Order => (answer?.id ? answer : null);

/** Loads the known order, even if it has ended, or else one that is open or has just been paid. */
function readOrder(): Promise<Order> {
  const id = driverQueries.getQueryData<Order>(KEY)?.id;
  return read<Order>(id ? `${PATH}/${encodeURIComponent(id)}` : PATH).then(orderIn);
}

/** The order with which a driver pays a debt. It is updated regularly while it is open. */
export function useDebtPayment(debt: number, onPaid: () => void) {
  const question = useQuery(
    {
      queryKey: KEY,
      queryFn: readOrder,
      networkMode: 'always',
      staleTime: 0,
      gcTime: 0, // the next visit starts with the open order again
      // Also in the background, since the transfer is made in the bank's app.
      refetchInterval: ({ state }) => isWaiting(state.data ?? null) && POLL_MS,
      refetchIntervalInBackground: true,
      retry: false,
    },
    driverQueries,
  );
  const order = question.data ?? null;
  const { busy, error, failedAt, run } = useAction();

  const paidId = order?.status === 'PAID' ? order.id : '';
  const tellPaid = useEffectEvent(onPaid);
  useEffect(() => {
    if (paidId) tellPaid();
  }, [paidId]);

  async function create(typed: string) {
    if (question.isFetching) return;
    await run(async () => {
      const amountUsd = amountToPay(typed, debt);
      if (amountUsd === null) {
        throw new Error('Introduce un abono válido, hasta el total de tu deuda.');
      }
      // While an order is open, the service doesn't create a second one but returns the open one.
      const keep = keepAnswer<ReturnType<typeof orderIn>>(driverQueries, KEY);
      const created = await insist<Order>(PATH, { amountUsd });
      await driverQueries.cancelQueries({ queryKey: KEY }); // it may not know the new order
      keep(() => orderIn(created));
    });
  }

  return {
    order,
    isLoaded: question.isFetched,
    isCreating: busy,
    // If an order is open after all, the failure to create it no longer matters.
    error:
      (!isWaiting(order) && !isOutdated(failedAt, question) && error) ||
      question.error?.message ||
      '',
    check: () => void question.refetch({ cancelRefetch: false }),
    create,
  };
}
