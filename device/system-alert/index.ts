import { Alert } from 'react-native';

import { inFront } from './inFront';
import type { SystemAlert } from './types';

export const systemAlert: SystemAlert = {
  show(title, message, buttons, options) {
    // An empty list would show an alert without a button to close it.
    inFront(() => Alert.alert(title, message, buttons?.length ? buttons : undefined, options));
  },
};
