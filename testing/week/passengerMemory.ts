import { newPhone, type Phone } from './phone';

/** A passenger, and what they remember themselves, whatever their phone forgets. */
export interface Passenger {
  phone: Phone;
  id: string;
  /** How often they pressed the button for each of these. */
  pressed: { ride: number; recharge: number; booking: number; support: number };
  /** The ids of what the service has confirmed to them. */
  promised: { rides: string[]; recharges: string[] };
}

export const newPassenger = (name: string): Passenger => ({
  phone: newPhone(name),
  id: `cuenta-${name}`,
  pressed: { ride: 0, recharge: 0, booking: 0, support: 0 },
  promised: { rides: [], recharges: [] },
});
