import { Redirect, useFocusEffect, useLocalSearchParams, useNavigation } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';

import { useAuth } from '@/core/session/AuthProvider';
import { Spinner } from '@/core/ui/Spinner';
import { useKeltoDriverRealtime } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';

import { createWebOperation } from './operation';
import type { Driver, SetupRequest } from './setup';
import { OperationContext } from './view/context';
import { OperationPage } from './view/OperationPage';

/** A constant element, so that events on the channel don't render the page again. */
const PAGE = <OperationPage />;

/** A driver's workday in a browser, from choosing the unit to the end. */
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
  // Read the home's choices only once, since the driver may change them here.
  const [operation] = useState(() => createWebOperation(driver, request));
  const screen = useNavigation<{ setParams(params: object): void }>();
  // Remove the direction from the address. Otherwise, if the page is reloaded the next morning, the
  // workday would start in it.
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
