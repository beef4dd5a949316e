import { Asset } from 'expo-asset';

/**
 * Pictures of the ride planner and of the driver's application, as addresses that are ready to
 * show.
 */

const address = (picture: number) => Asset.fromModule(picture).uri;

export const KELTO_BENEFIT_SHARED = address(require('@/assets/kelto/benefits/shared.jpg'));
export const KELTO_BENEFIT_PICKUP = address(require('@/assets/kelto/benefits/pickup.jpg'));
export const KELTO_BENEFIT_PRICE = address(require('@/assets/kelto/benefits/price.jpg'));
export const KELTO_DRIVER_ART = address(require('@/assets/kelto/benefits/driver-art.jpg'));
