import { systemAlert } from '@/device/system-alert';

/** The system's own alert, for the few places that don't use the app's dialogs. */
export const platformAlert = systemAlert.show;
