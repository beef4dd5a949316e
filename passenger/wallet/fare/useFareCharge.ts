import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { passengerKeys } from '@/core/data/keys';
import { messageOf } from '@/core/tools/useAction';
import { appState } from '@/device/app-state';
import { haptics } from '@/device/haptics';
import { notifications } from '@/device/notifications';
import type { FareCharge } from '@/domain/money';
import { instantOf } from '@/domain/venezuelaTime';

import { answerFare, UnclearFare } from './answerFare';
import { readPendingFare } from './fareCharge';

export interface FareResult {
  kind: 'SUCCESS' | 'REJECTED' | 'EXPIRED' | 'FAILED' | 'UNCLEAR';
  charge: FareCharge;
  message?: string;
}

const PENDING_KEY = ['fare-charge'];
const POLL_MS = 5000;
/** After this time, the passenger has left the vehicle. */
const UNREAD_MS = 1_800_000;
const CONCERNED = [
  passengerKeys.accessWallet,
  passengerKeys.transactions,
  passengerKeys.personalActivity,
  passengerKeys.notifications,
];

/** The fare that a driver asks for, until the passenger has seen its result. */
export function useFareCharge() {
  const cache = useQueryClient();
  const [answered, setAnswered] = useState<FareCharge | null>(null);
  const [result, setResult] = useState<FareResult | null>(null);
  const isAnswering = useRef(false);
  const isHere = useRef(true);

  const { data: pending = null } = useQuery({
    queryKey: PENDING_KEY,
    queryFn: async () =>
      readPendingFare(await read('/client/fare-charges/pending', { retry: false })),
    enabled: !answered && !result,
    retry: false,
    staleTime: 0,
    refetchInterval: POLL_MS,
  });
  const charge = answered ?? pending?.charge ?? null;

  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);

  // While an answer is being sent, only the service knows whether it came in time.
  const open = answered || result ? null : charge;
  useEffect(() => {
    if (!open?.expiresAt) return undefined;
    const left = Date.parse(open.expiresAt) - serviceNow();
    const end = () => {
      // Timers stop while the phone sleeps, so this may be yesterday's fare.
      if (isOld(open)) cache.setQueryData(PENDING_KEY, null);
      else setResult({ kind: 'EXPIRED', charge: open });
    };
    const timer = setTimeout(end, left > 0 ? left : 0);
    return () => clearTimeout(timer);
  }, [open, cache]);

  async function answer(shown: FareCharge, accepts: boolean) {
    if (isAnswering.current || result) return;
    isAnswering.current = true;
    setAnswered(shown);
    const outcome = await settle(shown, accepts);
    isAnswering.current = false;
    for (const queryKey of CONCERNED) void cache.invalidateQueries({ queryKey });
    if (!isHere.current) return;
    setResult(outcome);
    setAnswered(null);
    if (outcome.kind === 'SUCCESS') tellSuccess();
    else haptics.vibrate([0, 220, 100, 220]);
  }

  /** Removes the answered fare, and looks for the next one at once. */
  async function close() {
    await cache.cancelQueries({ queryKey: PENDING_KEY });
    cache.setQueryData(PENDING_KEY, null);
    setResult(null);
  }

  // Many passengers put the phone away without closing the result. On the next ride, it would look
  // like the payment for that one.
  const leaveOld = useEffectEvent(() => {
    if (result && isOld(result.charge)) void close();
  });
  useEffect(() => appState.subscribe((activity) => activity === 'active' && leaveOld()), []);

  return {
    charge,
    preview: pending?.preview,
    isAnswering: answered !== null,
    result,
    answer,
    close,
  };
}

const isOld = ({ expiresAt }: FareCharge) => serviceNow() - instantOf(expiresAt ?? '') > UNREAD_MS;

async function settle(charge: FareCharge, accepts: boolean): Promise<FareResult> {
  try {
    const answer = await answerFare(charge.id, accepts);
    return accepts
      ? { kind: 'SUCCESS', charge: { ...charge, ...answer, status: 'CONFIRMED' } }
      : { kind: 'REJECTED', charge };
  } catch (failure) {
    const message = messageOf(failure, 'No pudimos procesar el pago.');
    if (failure instanceof UnclearFare) return { kind: 'UNCLEAR', charge, message };
    // It was paid on another phone with this account. If this one reported a failure, the passenger
    // would pay again in cash.
    if (isAlreadyPaid(failure)) {
      return { kind: 'SUCCESS', charge: { ...charge, status: 'CONFIRMED' } };
    }
    const isOver = /vencid|expir/i.test(message);
    return { kind: isOver ? 'EXPIRED' : 'FAILED', charge, message };
  }
}

const isAlreadyPaid = (failure: unknown) =>
  failure instanceof ApiError &&
  (failure.payload as { code?: string } | undefined)?.code === 'ALREADY_PAID';

function tellSuccess() {
  haptics.vibrate([0, 120, 80, 180]);
  notifications
    .showLocal({
      title: 'Pago exitoso',
      body: 'Tu pasaje fue confirmado.',
      data: {},
      channelId: 'kelto-alertas',
    })
    .catch(() => undefined);
}
