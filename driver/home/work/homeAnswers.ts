import {
  keepPreviousData,
  type QueryKey,
  useQuery,
  type UseQueryResult,
} from '@tanstack/react-query';
import { useIsFocused } from 'expo-router';
import { useEffect, useState } from 'react';

import { isRefusal } from '@/core/api/ambiguousFailure';
import { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import { untilHealed, untilKnown } from '@/core/data/untilKnown';
import { useFailure } from '@/core/data/useFailure';
import type { DriverActivity } from '@/domain/drivers';
import { getKeltoJourneyLiveStats } from '@/driver/dispatch/journeyLiveStats';
import { loadTrayectosOperativos, type Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import { isAtWork, readDriver } from '@/driver/dispatch/unitStatus';
import type { DriverProfile } from '@/driver/home/driverProfile';
import type { FinanceReport } from '@/driver/home/money/finance';
import { getActiveKeltoJourney } from '@/driver/journey/journeyInterface';
import { loadWorkZones, NO_WORK_ZONES, type WorkZone } from '@/driver/journey/workZones';

import type { SelectUnit } from './choices';
import type { Section } from './homeStore';

/**
 * What the home asks the service. Each answer outlasts a later failure, and only the question that was
 * asked last counts. Most go on while the operation's screen covers the home.
 */

/** The home must say that there is no connection, not wait for one. */
const ALWAYS = { networkMode: 'always' } as const;
/** Asked anew by `loadAccount` whenever the driver comes back. */
const WITH_ACCOUNT = { ...ALWAYS, refetchOnMount: 'always', refetchOnWindowFocus: false } as const;

/** For answers about a running unit: they are dropped with its day, or the next one would begin with them. */
const AT_WORK = { ...ALWAYS, gcTime: 0 } as const;

const NO_TRAYECTOS: Trayecto[] = [];
const NO_ZONES: WorkZone[] = [];

interface Options {
  selectUnit: SelectUnit;
  section: Section;
  /** The driver's choice. */
  unitId: string;
  lastUnitId: string;
}

export function useHomeAnswers({ section, unitId, lastUnitId, selectUnit }: Options) {
  const unitOf = (record: DriverProfile | null) => selectUnit(record, unitId, lastUnitId);
  const isOnTop = useIsFocused();
  const account = useQuery(
    {
      ...WITH_ACCOUNT,
      queryKey: driverKeys.me,
      queryFn: (): Promise<DriverProfile | null> => readDriver(),
      // After a failure the record is soon read again, since nobody can go on line without it. At work it is
      // read every minute: the unit's last position stands in it, and grows old; and a pause may wait to be
      // told.
      refetchInterval: ({ state }) =>
        isOnTop && (untilHealed(state) || (isAtWork(unitOf(state.data ?? null)) && 60_000)),
    },
    driverQueries,
  );
  const driver = account.data ?? null;
  const accountFailure = useFirstFailure(account);
  const isApproved = driver?.approved === true;
  const unit = unitOf(driver);

  const trayectos = useQuery(
    {
      ...WITH_ACCOUNT,
      queryKey: driverKeys.trayectos,
      queryFn: loadTrayectosOperativos,
      enabled: isApproved,
      refetchInterval: 20_000,
    },
    driverQueries,
  );
  const trayectosFailure = useFailure(trayectos);
  const zones = useQuery(
    {
      ...ALWAYS,
      queryKey: ['work-zones', driver?.city],
      queryFn: () => readWorkZones(driver?.city),
      enabled: driver !== null,
      refetchInterval: 10_000,
      placeholderData: keepPreviousData,
    },
    driverQueries,
  );
  const zonesFailure = useFirstFailure(zones);
  const workingId = (isAtWork(unit) && unit?.id) || '';
  const journey = useQuery(
    {
      ...AT_WORK,
      queryKey: ['active-journey', workingId],
      queryFn: () => getActiveKeltoJourney(workingId),
      enabled: workingId !== '',
      refetchInterval: 10_000,
    },
    driverQueries,
  );
  const onlineId = unit?.status === 'ACTIVE' ? unit.id : '';
  const live = useQuery(
    {
      ...AT_WORK,
      queryKey: ['live-figures', onlineId],
      queryFn: () => getKeltoJourneyLiveStats(onlineId),
      enabled: onlineId !== '',
      refetchInterval: 12_000,
    },
    driverQueries,
  );
  const activity = useQuery(
    {
      ...WITH_ACCOUNT,
      queryKey: driverKeys.activity,
      queryFn: () => read<DriverActivity>('/driver/activity'),
      refetchInterval: ({ state }) => isOnTop && untilKnown(state),
    },
    driverQueries,
  );
  const finance = useQuery(
    {
      ...WITH_ACCOUNT,
      queryKey: driverKeys.finance,
      queryFn: readFinance,
      refetchInterval: ({ state }) =>
        isOnTop && (untilKnown(state) || financeInterval(section, isApproved)),
    },
    driverQueries,
  );
  // Whoever looks at the money has mostly just earned some.
  const isAtMoney = section === 'ganancias';
  useEffect(() => {
    if (isAtMoney) void loadFinance();
  }, [isAtMoney]);

  return {
    driver,
    unit,
    isLoading: !account.isFetched && !accountFailure,
    /** Until the lists are there, nobody can tell what has been chosen. */
    areListsLoading: isApproved && [trayectos, zones].some(isFirstTry),
    isAccountLoading: account.isFetching,
    accountError: textOf(accountFailure, 'No pudimos consultar tu cuenta.'),
    /** The service knows the account, and has no driver's record for it. */
    lacksDriverSide: [403, 404].includes(statusOf(accountFailure)),
    /** Nobody has told yet whether the unit works. */
    isUnreached: driver === null && accountFailure !== null && !isRefusal(accountFailure),
    trayectos: (isApproved && trayectos.data) || NO_TRAYECTOS,
    /** No list has come yet, and none has failed to. */
    areTrayectosAwaited: isApproved && trayectos.isPending && !trayectosFailure,
    trayectosError: isApproved ? textOf(trayectosFailure, 'No pudimos cargar los trayectos.') : '',
    zones: zones.data ?? NO_ZONES,
    /** Why the last list could not be read: `zones` is then the one before it. */
    zonesError: isApproved ? zonesProblem(zones.data, zonesFailure) : '',
    journeyZoneId: journey.data?.targetZoneId ?? '',
    /** On line, but out of every passenger's reach. */
    lacksJourney: unit?.status === 'ACTIVE' && journey.data === null,
    isMarkedFull: live.data?.manualFull === true,
    activity: activity.data ?? null,
    finance: finance.data ?? null,
    financeError: textOf(finance.error, 'No se pudieron consultar tus ganancias.'),
    isFinanceLoading: finance.isFetching,
  };
}

/**
 * While nothing is known yet, a failure counts from the first try on: the others may take a minute, and begin
 * anew when the driver comes back to the app.
 */
function useFirstFailure(query: UseQueryResult): Error | null {
  const failure = useFailure(query);
  const [first, setFirst] = useState<Error | null>(null);
  const { failureReason, isPending } = query;
  if (failureReason && failureReason !== first) setFirst(failureReason);
  return failure ?? (isPending ? first : null);
}

const isFirstTry = ({ isPending, failureCount }: { isPending: boolean; failureCount: number }) =>
  isPending && failureCount === 0;

const textOf = (error: Error | null, unknown: string) => (error ? error.message || unknown : '');

const statusOf = (failure: unknown) => (failure instanceof ApiError ? failure.status : 0);

function zonesProblem(data: WorkZone[] | undefined, error: Error | null): string {
  if (!error) return data?.length === 0 ? NO_WORK_ZONES : '';
  const text = textOf(error, 'No pudimos consultar las zonas operativas.');
  return error instanceof ApiError ? `HTTP ${error.status}: ${text}` : text;
}

function financeInterval(section: Section, isApproved: boolean) {
  if (section === 'ganancias') return 30_000;
  return section === 'inicio' && isApproved && 60_000;
}

/** "None" is an answer, a failure isn't: it leaves the last list. */
async function readWorkZones(city: string | undefined): Promise<WorkZone[]> {
  try {
    return await loadWorkZones(city, true);
  } catch (failure) {
    if (failure instanceof ApiError) throw failure;
    return [];
  }
}

async function readFinance(): Promise<FinanceReport> {
  const report = await read<FinanceReport | null>('/driver/finance');
  if (typeof report?.availableForLiquidationUsd === 'number' && report.earnings) return report;
  throw new Error('Respuesta financiera incompleta');
}

/** Resolves when the driver's record has come, or has failed to; the rest follows by itself. */
export async function loadAccount(): Promise<void> {
  await driverQueries.refetchQueries({ queryKey: driverKeys.me, exact: true });
  for (const queryKey of [driverKeys.activity, driverKeys.trayectos, driverKeys.finance]) {
    void joinOrAsk(queryKey);
  }
}

/** The driver wants the lists now: a question that hangs is begun anew. */
export async function loadLists(): Promise<void> {
  const lists = [['work-zones'], driverKeys.trayectos];
  await Promise.all(
    lists.map(async (queryKey) => {
      await driverQueries.cancelQueries({ queryKey });
      await driverQueries.refetchQueries({ queryKey });
    }),
  );
}

export const loadFinance = () => joinOrAsk(driverKeys.finance);

/** A question that hangs is not begun anew: it would never fail, and old news would pass as live. */
const joinOrAsk = (queryKey: QueryKey) =>
  driverQueries.refetchQueries({ queryKey }, { cancelRefetch: false });
