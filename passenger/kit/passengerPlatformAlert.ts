import { systemAlert } from '@/device/system-alert';

/** The phone's own alert, for the few places where the app's dialogs don't reach. */
export const passengerPlatformAlert = systemAlert.show;
