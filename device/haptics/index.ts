import * as ExpoHaptics from 'expo-haptics';
import { Vibration } from 'react-native';

import type { Haptics } from './types';

const { NotificationFeedbackType } = ExpoHaptics;

const notify = (type: ExpoHaptics.NotificationFeedbackType) => () =>
  void ExpoHaptics.notificationAsync(type).catch(() => undefined);

export const haptics: Haptics = {
  success: notify(NotificationFeedbackType.Success),
  warning: notify(NotificationFeedbackType.Warning),
  error: notify(NotificationFeedbackType.Error),
  selection: () => void ExpoHaptics.selectionAsync().catch(() => undefined),
  impact: () =>
    void ExpoHaptics.impactAsync(ExpoHaptics.ImpactFeedbackStyle.Medium).catch(() => undefined),
  vibrate: (pattern) => Vibration.vibrate(pattern),
};
