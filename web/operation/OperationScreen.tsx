import { Redirect, useFocusEffect, useLocalSearchParams, useNavigation } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';

import { useAuth } from '@/core/session/AuthProvider';
import { Spinner } from '@/core/ui/Spinner';
import { useKeltoDriverRealtime } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';

import { createWebOperation } from './operation';
import type { Driver, SetupRequest } from './setup';
import { OperationContext } from './view/context';
import { OperationPage } from './view/OperationPage';

/** One element for good, so that news of the channel don't draw the page anew. */
const PAGE = <OperationPage />;

/** A driver's working day in a browser, from the choice of the unit to its end. */
export function WebOperationScreen() {
  const { user, loading } = useAuth();
  const { unitId, trayectoId, zoneId } = useLocalSearchParams<Record<string, string>>();
  if (loading) return <Spinner size="large" style={{ flex: 1 }} />;
  if (!user) return <Redirect href="/" />;
  const owner = String(user.id || user.email);
  return (
    <Day
      key={owner}
      driver={{ owner, hasPhoto: Boolean(user.avatarUrl) }}
      request={{
        unitId: unitId || undefined,
        routeId: trayectoId || undefined,
        zoneId: zoneId || undefined,
      }}
    />
  );
}

function Day({ driver, request }: { driver: Driver; request: SetupRequest }) {
  // What the home has chosen is read once: here the driver may choose anew.
  const [operation] = useState(() => createWebOperation(driver, request));
  const screen = useNavigation<{ setParams(params: object): void }>();
  // A page that is loaded anew the next morning would begin in this day's direction.
  useEffect(() => screen.setParams({ zoneId: undefined }), [screen]);
  const { event } = useKeltoDriverRealtime();
  useEffect(() => operation.start(), [operation]);
  useEffect(() => operation.hear(event), [operation, event]);
  useFocusEffect(
    useCallback(() => {
      operation.focus(true);
      return () => operation.focus(false);
    }, [operation]),
  );
  return <OperationContext value={operation}>{PAGE}</OperationContext>;
}
