export const ridePath = (rideId: string, ...rest: string[]) =>
  `/client/ride-requests/${[rideId, ...rest].map(encodeURIComponent).join('/')}`;
