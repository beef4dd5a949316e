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
 * Loads what the home shows. Each answer survives a later failure, and only the latest request
 * counts. Some answers are still updated while the operation screen covers the home.
 */

/** Don't wait for a connection, since the home must say that there is none. */
const ALWAYS = { networkMode: 'always' } as const;
/** `loadAccount` loads these again whenever the driver returns to the app. */
const WITH_ACCOUNT = { ...ALWAYS, refetchOnMount: 'always', refetchOnWindowFocus: false } as const;

/**
 * For answers about a unit at work. They are dropped when its workday ends, so that the next one
 * doesn't start with them.
 */
const AT_WORK = { ...ALWAYS, gcTime: 0 } as const;

const NO_TRAYECTOS: Trayecto[] = [];
const NO_ZONES: WorkZone[] = [];

interface Options {
  selectUnit: SelectUnit;
  section: Section;
  /** The unit that the driver has chosen, or "". */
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
      // After a failure, load the record again soon, since nobody can go online without it. At
      // work, load it every minute: the unit's last position in it becomes outdated, and a pause
      // may still have to be sent.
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
  // A driver who opens the earnings has usually just earned something.
  const isAtMoney = section === 'ganancias';
  useEffect(() => {
    if (isAtMoney) void loadFinance();
  }, [isAtMoney]);

  return {
    driver,
    unit,
    isLoading: !account.isFetched && !accountFailure,
    /** Until the lists have arrived, nobody knows what has been chosen. */
    areListsLoading: isApproved && [trayectos, zones].some(isFirstTry),
    isAccountLoading: account.isFetching,
    accountError: textOf(accountFailure, 'No pudimos consultar tu cuenta.'),
    /** The service knows the account, but has no driver record for it. */
    lacksDriverSide: [403, 404].includes(statusOf(accountFailure)),
    /** It isn't known yet whether the unit is at work. */
    isUnreached: driver === null && accountFailure !== null && !isRefusal(accountFailure),
    trayectos: (isApproved && trayectos.data) || NO_TRAYECTOS,
    /** No list has arrived yet, and none has failed to. */
    areTrayectosAwaited: isApproved && trayectos.isPending && !trayectosFailure,
    trayectosError: isApproved ? textOf(trayectosFailure, 'No pudimos cargar los trayectos.') : '',
    zones: zones.data ?? NO_ZONES,
    /** Why there are no zones or, if the last load failed, why `zones` may be an older list. */
    zonesError: isApproved ? zonesProblem(zones.data, zonesFailure) : '',
    journeyZoneId: journey.data?.targetZoneId ?? '',
    /** The journey's passengers, including those whose ride is over. */
    passengers: journey.data?.passengers,
    /** The unit is online, but no passenger can reach it. */
    lacksJourney: unit?.status === 'ACTIVE' && journey.data === null,
    isMarkedFull: live.data?.manualFull === true,
    activity: activity.data ?? null,
    finance: finance.data ?? null,
    financeError: textOf(finance.error, 'No se pudieron consultar tus ganancias.'),
    isFinanceLoading: finance.isFetching,
  };
}

/**
 * As long as nothing is known, a failure counts from the first try on. The other tries may take a
 * minute, and start again whenever the driver returns to the app.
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

/** `loadWorkZones` also throws if there are no zones. Only a failed call keeps the last list. */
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

/**
 * Resolves once the driver's record has been loaded or has failed to load. The rest follows later.
 */
export async function loadAccount(): Promise<void> {
  await driverQueries.refetchQueries({ queryKey: driverKeys.me, exact: true });
  for (const queryKey of [driverKeys.activity, driverKeys.trayectos, driverKeys.finance]) {
    void joinOrAsk(queryKey);
  }
}

/** For a driver who is waiting for the lists: restarts a request that hangs. */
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

/**
 * Lets a request that hangs go on, so that it fails in the end. If it were restarted each time, old
 * data would look live.
 */
const joinOrAsk = (queryKey: QueryKey) =>
  driverQueries.refetchQueries({ queryKey }, { cancelRefetch: false });
