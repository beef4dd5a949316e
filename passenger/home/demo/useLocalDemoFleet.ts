import { useEffect, useMemo, useState } from 'react';

import { serviceNow } from '@/core/api/serviceTime';
import { appState } from '@/device/app-state';
import type { Coordinates } from '@/domain/coordinates';
import type { TrackedUnit } from '@/domain/corridors';
import type { DemoSession } from '@/domain/rides';

import { demoUnits } from './demoCourses';
import { coursesOf, firstDriven, fleetStateAt } from './localFleet';

const STEP_MS = 5000;

interface Run {
  /** Identifies the account and the run. For each new pair, the vehicles start again. */
  key: string;
  session: DemoSession | null;
  /** Where the passenger is. */
  origin: Coordinates;
}

/** The vehicles of a trial run for which the service simulates none. */
export function useLocalDemoFleet(isOn: boolean, { key, session, origin }: Run): TrackedUnit[] {
  const [now, setNow] = useState(serviceNow);
  useEffect(() => {
    if (!isOn) return undefined;
    const read = () => {
      if (appState.current() === 'active') setNow(serviceNow());
    };
    const first = setTimeout(read);
    const timer = setInterval(read, STEP_MS);
    return () => {
      clearTimeout(first);
      clearInterval(timer);
    };
  }, [isOn]);

  const courses = useMemo(
    () => (isOn && session ? coursesOf(session, origin) : []),
    [isOn, session, origin],
  );
  const startedAt = session?.startedAt;
  return useMemo(
    () =>
      courses.flatMap((course) => {
        const started = startedAt ?? firstDriven(key, course, now);
        return demoUnits(course, fleetStateAt(course, now, started));
      }),
    [courses, startedAt, key, now],
  );
}
