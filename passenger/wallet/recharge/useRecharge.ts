import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';

import { isRefusal } from '@/core/api/ambiguousFailure';
import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { displayedNumber } from '@/core/tools/rows';
import { useAction } from '@/core/tools/useAction';
import { useServiceClock } from '@/core/tools/useServiceClock';
import type { AccessWalletSummary, RechargeOrder } from '@/domain/money';
import { codeOf } from '@/domain/tripPayment';

import { useAccessWallet } from '../useAccessWallet';
import {
  amountIssue,
  type Currency,
  openRecharge,
  orderInput,
  readAmount,
  readOrder,
  swapCurrency,
} from './rechargeRules';

export interface Report {
  reference: string;
  bank: string;
  senderPhone: string;
}

/**
 * A short time limit, since the sheet is blocked in the meantime. Loading the order again shows
 * what became of the action.
 */
const OPTIONS = { timeout: 12_000 };

const ORDER_KEY = ['recharge-order'];
/** Expired orders are followed, too: a late transfer may still arrive, and mustn't be repeated. */
const POLL_MS: Record<string, number> = { PENDING: 3000, REVIEW: 5000, EXPIRED: 5000 };
const CONCERNED = [
  passengerKeys.accessWallet,
  passengerKeys.personalActivity,
  passengerKeys.transactions,
  passengerKeys.activeRide,
];

const pathOf = (id: RechargeOrder['id']) => `/client/recharge-orders/${encodeURIComponent(id)}`;

/** Recharges the balance. Creates an order for an amount, and follows it until it has ended. */
export function useRecharge() {
  const cache = useQueryClient();
  const summary = useAccessWallet({ staleTime: 30_000, retry: false });
  const [isOpen, setIsOpen] = useState(false);
  const [amount, setAmount] = useState<{ text: string; currency: Currency }>({
    text: '10',
    currency: 'USD',
  });
  const [orderId, setOrderId] = useState<string | null>(null);
  const { busy, error, setError, run } = useAction();
  const now = useServiceClock(isOpen ? 1000 : 15_000);

  const rate = Math.max(0, displayedNumber(summary.data?.wallet?.exchangeRate) ?? 0);
  const isEnabled = summary.data?.payments?.rechargeEnabled === true;
  const pending = openRecharge(summary.data?.recharges?.lastOrder, now);
  // An order that is open stays on the screen, even after it has ended.
  if (isOpen && orderId === null && pending?.id) setOrderId(pending.id);

  // The sheet stays in front when a notification opens another screen, so it must keep updating.
  const order = useQuery({
    queryKey: [...ORDER_KEY, orderId],
    queryFn: async () => {
      const answer = await read<RechargeOrder>(pathOf(orderId ?? ''));
      const known = cache.getQueryData<AccessWalletSummary>(passengerKeys.accessWallet);
      if (answer.status !== known?.recharges?.lastOrder?.status) follow(answer);
      return answer;
    },
    enabled: isOpen && orderId !== null && !busy,
    retry: false,
    // Without a connection this must fail, not wait, so that the sheet can say so.
    networkMode: 'always',
    staleTime: Infinity,
    refetchInterval: ({ state }) => POLL_MS[codeOf(state.data?.status)] ?? false,
  });

  /** Updates the order in the cached balance at once, and loads everything about money again. */
  function follow(next: RechargeOrder) {
    setError('');
    cache.setQueryData<AccessWalletSummary | null>(
      passengerKeys.accessWallet,
      (last) => last && { ...last, recharges: { ...last.recharges, lastOrder: next } },
    );
    refreshPaymentData();
  }

  function refreshPaymentData() {
    for (const queryKey of CONCERNED) void cache.invalidateQueries({ queryKey });
  }

  function take(next: RechargeOrder) {
    cache.setQueryData([...ORDER_KEY, next.id], next);
    setOrderId(next.id);
    follow(next);
  }

  /** Cancels loads that are still running, which would bring back the order's former state. */
  const dropLook = () => cache.cancelQueries({ queryKey: ORDER_KEY });

  /** Goes back to the choice of the amount. */
  function startAgain() {
    setError('');
    setOrderId(null);
    cache.removeQueries({ queryKey: ORDER_KEY });
  }

  const create = () =>
    run(async () => {
      const { typed, usd } = readAmount(amount.text, amount.currency, rate);
      const issue = amountIssue(usd, rate, isEnabled);
      if (issue) throw new Error(issue);
      const before = summary.data?.recharges?.lastOrder?.id;
      try {
        take(await tell('/client/recharge-orders', orderInput(typed, amount.currency), OPTIONS));
      } catch (failure) {
        // The order may exist although its answer was lost, and may even be paid already. The
        // summary knows its id.
        void summary.refetch().then(({ data }) => {
          const last = data?.recharges?.lastOrder;
          if (!last || last.id === before || isRefusal(failure)) return;
          setError('');
          setOrderId(last.id);
        });
        throw failure;
      }
    }, 'No pudimos crear la recarga.');

  const report = ({ reference, bank, senderPhone }: Report) =>
    run(async () => {
      if (reference.trim().length < 4) throw new Error('Ingresa una referencia válida.');
      if (!bank.trim()) throw new Error('Indica el banco desde donde pagaste.');
      await dropLook();
      const phone = senderPhone.trim();
      take(
        await tell(
          `${pathOf(orderId ?? '')}/report`,
          {
            reference: reference.trim(),
            bank: bank.trim(),
            ...(phone && { senderPhone: phone }),
          },
          OPTIONS,
        ),
      );
    }, 'No pudimos reportar el pago.');

  /** Sends nothing if the order has ended in the meantime. */
  async function cancel() {
    if (!order.data || !readOrder(order.data, serviceNow()).isPayable) return;
    await run(async () => {
      await dropLook();
      follow(await tell(pathOf(order.data.id), {}, { ...OPTIONS, method: 'DELETE' }));
      startAgain();
    }, 'No pudimos cancelar la orden.');
  }

  return {
    isOpen,
    open() {
      startAgain();
      setIsOpen(true);
    },
    // Keep the order, since it is still visible while the sheet slides away.
    close: () => setIsOpen(false),
    again() {
      startAgain();
      refreshPaymentData();
    },
    detects: order.data?.automaticDetection ?? summary.data?.payments?.automaticDetection === true,
    isEnabled,
    rate,
    pending,
    now,
    order: orderId === null ? undefined : order.data,
    lookUp: orderId === null ? null : order,
    amount,
    type(text: string) {
      setAmount({ ...amount, text });
      setError('');
    },
    swap: () => setAmount(swapCurrency(amount.text, amount.currency, rate)),
    busy,
    error,
    create,
    report,
    cancel,
  };
}

export type Recharge = ReturnType<typeof useRecharge>;
