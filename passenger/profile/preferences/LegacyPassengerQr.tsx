import { Redirect } from 'expo-router';

/** Where the passenger's own code used to be; old links still lead here. */
export const LegacyPassengerQr = () => <Redirect href="/passenger/(tabs)/profile" />;
