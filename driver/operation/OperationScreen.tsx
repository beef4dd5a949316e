import { useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';

import { holdOperation } from '@/core/push/heldOperation';
import { useAuth } from '@/core/session/AuthProvider';
import { follow } from '@/core/tools/follow';
import { useKeltoDriverRealtime } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';
import { activePassengers } from '@/driver/journey/figures';

import { assertOperationDependencies } from './dependencies';
import { createOperation } from './operation';
import { phoneServices } from './services';
import { OperationContext } from './view/operationContext';
import { OperationPage } from './view/OperationPage';

/** A constant element, so that events on the channel don't render the page again. */
const PAGE = <OperationPage />;

/** Where a driver works during the workday, stop by stop. */
export function OperationScreen() {
  assertOperationDependencies();
  const { unitId = '', zoneName } = useLocalSearchParams<{ unitId: string; zoneName: string }>();
  const { user } = useAuth();
  const userId = user?.id;
  return (
    <Running key={`${unitId} ${userId}`} unitId={unitId} userId={userId} zoneName={zoneName} />
  );
}

interface Props {
  unitId: string;
  userId?: string;
  zoneName?: string;
}

function Running({ zoneName, ...unit }: Props) {
  const [operation] = useState(() =>
    createOperation({ ...unit, zoneName, services: phoneServices }),
  );
  const channel = useKeltoDriverRealtime();
  // This must run before `start`, so that the first refresh already knows the state of the channel.
  useEffect(() => operation.hear(channel), [operation, channel]);
  useEffect(() => operation.start(), [operation]);
  useEffect(
    () =>
      follow(
        operation.store,
        (state) => activePassengers(state).length > 0,
        (isHeld) => (isHeld ? holdOperation() : undefined),
      ),
    [operation],
  );
  useEffect(() => {
    if (zoneName) operation.actions.nameDirection(zoneName);
  }, [operation, zoneName]);
  return <OperationContext value={operation}>{PAGE}</OperationContext>;
}
