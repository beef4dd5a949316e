import { StyleSheet, View } from 'react-native';

import { Icon } from '@/core/ui/Icon';

/** The passenger's stop has this colour on the map and on the timeline. */
export const STOP_COLOR = '#F59E0B';

/** Looks the same in both themes, like all pins. */
export const StopPin = () => (
  // Without `collapsable`, Android adds the icon too late for the marker's picture.
  <View collapsable={false} style={styles.pin}>
    <Icon name="flag" size={17} color="#071E46" />
  </View>
);

const styles = StyleSheet.create({
  pin: {
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: '#FFFFFF',
    borderRadius: 17,
    backgroundColor: STOP_COLOR,
  },
});
