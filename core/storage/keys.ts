/**
 * Every key that the app keeps on the device. A key that is not listed here is not used. New ones
 * are lower snake case with the product prefix and a version suffix; all values are texts: instants
 * as decimal milliseconds, flags as "1", records as JSON.
 */

// Secure store: session
export const TOKEN_KEY = 'kelto_auth_token';
export const REFRESH_TOKEN_KEY = 'kelto_refresh_token';
/** The `SessionUser` as JSON; what a start without connection shows. */
export const USER_KEY = 'kelto_auth_user';
export const BIOMETRIC_ENABLED_KEY = 'kelto_biometric_login_enabled_v1';
/**
 * The id of the account that turned on biometric sign-in. A fingerprint opens only this account.
 */
export const BIOMETRIC_ACCOUNT_KEY = 'kelto_biometric_account_v1';
/** "driver" or "passenger": one choice for the whole device, survives a sign-out. */
export const PREFERRED_MODE_KEY = 'kelto_unified_preferred_mode_v1';

// Secure store: names from when the driver's app was separate; moved once, then deleted
export const LEGACY_TOKEN_KEY = 'kelto_driver_token';
export const LEGACY_REFRESH_TOKEN_KEY = 'kelto_driver_refresh_token';
export const LEGACY_USER_KEY = 'kelto_driver_user';
export const LEGACY_BIOMETRIC_ENABLED_KEY = 'kelto_driver_biometric_login_enabled_v1';

// Secure store: appearance
export const KELTO_THEME_STORAGE_KEY = 'kelto.theme.mode.v1';
export const DRIVER_THEME_STORAGE_KEY = 'kelto.driver.theme.mode.v1';

// Secure store: background positions
export const ACTIVE_UNIT_KEY = 'kelto_driver_active_unit';
export const DRIVER_LAST_PUBLISH_KEY = 'kelto_driver_last_bg_publish_at';
export const ACTIVE_RIDE_TRACKING_KEY = 'kelto_passenger_active_pickup_request';
export const PASSENGER_LAST_PUBLISH_KEY = 'kelto_passenger_last_bg_publish_at';
export const PICKUP_TRACKING_DECLINED_KEY = 'kelto_passenger_declined_bg_for_ride_v1';

// Secure store: the driver's choice of direction
export const WORK_ZONE_KEY = 'kelto_driver_work_zone';

// Secure store: what a picture is being chosen for, while camera or gallery is open
export const PICTURE_CHOICE_KEY = 'kelto_picture_choice_v1';

// Secure store: the form of a driver's application, while the applicant is in another app
export const APPLICATION_DRAFT_KEY = 'kelto_driver_application_draft_v1';

// Secure store: passenger
export const PUSH_TOKEN_KEY = 'kelto_passenger_push_token';
export const LEGACY_PUSH_TOKEN_KEY = 'kelto_push_token';
export const ONBOARDING_COMPLETE_KEY = 'kelto_onboarding_v2_complete';
export const PENDING_REGISTRATION_KEY = 'kelto_pending_client_registration';
export const tourKey = (userId: string) =>
  `kelto_passenger_tour_v4_${userId.replace(/[^A-Za-z0-9._-]/g, '_')}`;
export const ridePlacesKey = (userId?: string) => `kelto:shared-ride-places:${userId ?? 'guest'}`;
export const lastRidePaymentKey = (userId: string) =>
  `kelto.lastRidePayment.${Array.from(userId, (character) =>
    (character.codePointAt(0) ?? 0).toString(16),
  ).join('-')}`;

// Plain store
export const OFFLINE_QUEUE_KEY = 'kelto_driver_offline_queue_v1';
/** Identifiers of answered notifications, newest first. */
export const HANDLED_TAPS_KEY = 'kelto_handled_notification_taps_v1';
export const updateDismissedKey = (latestBuild: number) => `kelto_update_dismissed_${latestBuild}`;
export const autopilotKey = (userId?: string) =>
  `kelto:driver:autopilot:${userId?.trim() || 'default'}`;
/** The id of the unit that this driver chose last. */
export const lastUnitKey = (userId: string) => `kelto_driver_last_unit_v1_${userId}`;

// Browser's local storage
export const WEB_PUSH_OWNER_KEY = 'kelto-web-push-owner-v1';
export const webUnitSessionKey = (owner: string, unitId: string) =>
  `kelto-web-session:${owner}:${unitId}`;
/** When the start of a unit's workday was sent. It is kept until the answer has come. */
export const webUnitStartKey = (owner: string, unitId: string) =>
  `kelto-web-start:${owner}:${unitId}`;
