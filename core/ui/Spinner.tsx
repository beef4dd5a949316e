import { ActivityIndicator, type ActivityIndicatorProps } from 'react-native';

/** The system's turning wheel, with words for those who don't see it turn. */
export const Spinner = (props: ActivityIndicatorProps) => (
  <ActivityIndicator accessibilityLabel="Cargando" {...props} />
);
