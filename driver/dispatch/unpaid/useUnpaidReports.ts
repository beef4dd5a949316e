import { useState } from 'react';

import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { driverQueries } from '@/core/data/queryClient';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { messageOf, useAction } from '@/core/tools/useAction';
import { haptics } from '@/device/haptics';
import type { RidePaymentIncident } from '@/domain/payments';
import { tripTotalCents } from '@/domain/tripPayment';

export type UnpaidReport = NonNullable<RidePaymentIncident['report']>;

const PATH = '/driver/ride-payment-incidents';

async function readTrips(): Promise<RidePaymentIncident[]> {
  const answer = await read<{ items?: RidePaymentIncident[] } | null>(PATH);
  if (!Array.isArray(answer?.items)) {
    throw new Error('Respuesta inválida del historial de pagos.');
  }
  return answer.items;
}

async function sendReport(tripId: string, note: string): Promise<UnpaidReport> {
  const path = `${PATH}/${encodeURIComponent(tripId)}`;
  const report = await insist<Partial<UnpaidReport> | null>(path, { note });
  if (!report?.id) throw new Error('No se recibió confirmación del reporte.');
  return { ...report, id: report.id };
}

const confirmCash = (trip: RidePaymentIncident) =>
  insist(`${PATH}/${encodeURIComponent(trip.id)}/confirm`, {
    expectedTotalCents: tripTotalCents(trip),
  });

/**
 * Trips that haven't been paid. The driver can confirm that they have the money after all, or
 * report a trip.
 */
export function useUnpaidReports(canAct: boolean) {
  const question = useScreenQuery(
    {
      queryKey: ['unpaid-trips'],
      queryFn: readTrips,
      networkMode: 'always',
      refetchOnMount: 'always',
      gcTime: 0,
    },
    driverQueries,
  );
  const trips = question.data ?? [];
  const loading = question.isFetching;
  const loadError = loading ? null : question.error;
  const [selectedId, setSelectedId] = useState<string | null>(null);
  /** What the driver is doing with the selected trip. */
  const [action, setAction] = useState<'report' | 'confirm'>('report');
  const [note, setNote] = useState('');
  const [report, showReport] = useState<UnpaidReport | null>(null);
  const { busy: sending, error, setError, run } = useAction();

  function load() {
    setError('');
    void question.refetch();
  }

  function select(id: string | null, wanted: typeof action = 'report') {
    setAction(wanted);
    setSelectedId(id);
    setNote('');
  }

  const selected = trips.find(({ id }) => id === selectedId) ?? null;
  async function send() {
    if (!selected || selected.report || !canAct) return;
    await run(
      async () => showReport(await sendReport(selected.id, note)),
      'No se pudo enviar el reporte.',
    );
  }

  async function confirm() {
    if (!selected || !canAct) return;
    await run(async () => {
      await confirmCash(selected);
      haptics.success();
    }, 'No pudimos verificar este cobro.');
    // The cash may be confirmed even if the call failed. The list is loaded again and shows whether
    // it is.
    select(null);
    void question.refetch();
  }

  return {
    trips,
    loading,
    sending,
    error: error || (loadError && messageOf(loadError, 'No pudimos cargar los viajes.')),
    selected,
    action,
    note,
    report,
    load,
    select,
    setNote,
    send,
    confirm,
    showReport,
  };
}
