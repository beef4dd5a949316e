import { ActivityIndicator, type ActivityIndicatorProps } from 'react-native';

/** The system's spinner, with a label for screen readers. */
export const Spinner = (props: ActivityIndicatorProps) => (
  <ActivityIndicator accessibilityLabel="Cargando" {...props} />
);
