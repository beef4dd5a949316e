import { StyleSheet, View } from 'react-native';

import { FirstMoment } from '@/core/ui/FirstMoment';
import { DriverStopChange } from '@/driver/dispatch/cards/DriverStopChange';
import { stopChangePassengers } from '@/driver/journey/figures';

import { isOperable } from '../figures';
import { useActions, useDay } from './context';

/** Passengers aboard who would like to get off somewhere else. */
export function StopChanges() {
  const { refresh } = useActions();
  const unitId = useDay((state) => state.unitId);
  const mayAnswer = useDay((state) => !state.busy && isOperable(state));
  const passengers = useDay(stopChangePassengers);
  return (
    <View style={styles.cards}>
      {passengers.map(({ requestId, passengerName, stopChange }) => (
        <DriverStopChange
          key={requestId}
          unitId={unitId}
          requestId={requestId}
          name={passengerName}
          proposal={stopChange}
          disabled={!mayAnswer}
          refresh={refresh}
        />
      ))}
      <FirstMoment of={passengers.map(({ stopChange }) => stopChange.id).join(' ')} />
    </View>
  );
}

// The cards are aligned with those of the panel.
const styles = StyleSheet.create({
  cards: { gap: 12, paddingHorizontal: 14, paddingVertical: 12 },
});
