import { Redirect } from 'expo-router';

/** The passenger's own QR code used to be here. Old links still lead to this page. */
export const LegacyPassengerQr = () => <Redirect href="/passenger/(tabs)/profile" />;
