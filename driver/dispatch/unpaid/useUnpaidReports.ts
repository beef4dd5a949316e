import { useEffect, useEffectEvent, useState } from 'react';

import { api } from '@/core/api/client';
import { createNewest } from '@/core/tools/newest';
import { messageOf, useAction } from '@/core/tools/useAction';
import type { RidePaymentIncident } from '@/domain/payments';

export type UnpaidReport = NonNullable<RidePaymentIncident['report']>;

const PATH = '/driver/ride-payment-incidents';

async function readTrips(): Promise<RidePaymentIncident[]> {
  const answer = await api<{ items?: RidePaymentIncident[] } | null>(PATH);
  if (!Array.isArray(answer?.items)) {
    throw new Error('Respuesta inválida del historial de pagos.');
  }
  return answer.items;
}

async function sendReport(tripId: string, note: string): Promise<UnpaidReport> {
  const path = `${PATH}/${encodeURIComponent(tripId)}`;
  const body = JSON.stringify({ note });
  const report = await api<Partial<UnpaidReport> | null>(path, { method: 'POST', body });
  if (!report?.id) throw new Error('No se recibió confirmación del reporte.');
  return { ...report, id: report.id };
}

/** Trips whose money hasn't come, and the report of one of them. */
export function useUnpaidReports(canAct: boolean) {
  const [loads] = useState(createNewest);
  const [trips, setTrips] = useState<RidePaymentIncident[]>([]);
  const [loading, setLoading] = useState(true);
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [note, setNote] = useState('');
  const [report, showReport] = useState<UnpaidReport | null>(null);
  const { busy: sending, error, setError, run } = useAction();

  function read() {
    const isNewest = loads.start();
    const ifNewest =
      <Answer>(take: (answer: Answer) => void) =>
      (answer: Answer) => {
        if (!isNewest()) return;
        take(answer);
        setLoading(false);
      };
    return readTrips().then(
      ifNewest(setTrips),
      ifNewest((failure) => setError(messageOf(failure, 'No pudimos cargar los viajes.'))),
    );
  }
  const begin = useEffectEvent(read);
  useEffect(() => {
    void begin();
    return loads.drop;
  }, [loads]);

  function load() {
    setLoading(true);
    setError('');
    void read();
  }

  function select(id: string | null) {
    setSelectedId(id);
    setNote('');
  }

  const selected = trips.find(({ id }) => id === selectedId) ?? null;
  async function send() {
    if (!selected || selected.report || !canAct) return;
    await run(async () => {
      const sent = await sendReport(selected.id, note);
      showReport(sent);
      setTrips((all) =>
        all.map((trip) => (trip.id === selected.id ? { ...trip, report: sent } : trip)),
      );
    }, 'No se pudo enviar el reporte.');
  }

  return {
    trips,
    loading,
    sending,
    error,
    selected,
    note,
    report,
    load,
    select,
    setNote,
    send,
    showReport,
  };
}
