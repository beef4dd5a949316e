import { systemAlert } from '@/device/system-alert';

/** The phone's own alert, for the few places that don't use the app's dialogs. */
export const passengerPlatformAlert = systemAlert.show;
