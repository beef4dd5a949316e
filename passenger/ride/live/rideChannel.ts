import { type ChannelEvent, createSignedInChannel } from '@/core/realtime/signedInChannel';

const EVENTS = {
  'kelto:session:ready': 'SYNC',
  'kelto:ride:matched': 'MATCHED',
  'kelto:ride:updated': 'UPDATED',
  'kelto:driver:location': 'DRIVER_LOCATION',
} as const;

export type RideRealtimeEvent = ChannelEvent<(typeof EVENTS)[keyof typeof EVENTS]>;

/** The passenger's live channel. It reports when the ride has changed and where its vehicle is. */
export const createRideChannel = () => createSignedInChannel(EVENTS);
