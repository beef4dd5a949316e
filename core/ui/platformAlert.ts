import { systemAlert } from '@/device/system-alert';

/** The system's own alert, for the few places that the app's dialogs don't reach. */
export const platformAlert = systemAlert.show;
