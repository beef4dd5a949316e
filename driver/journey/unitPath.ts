export const unitPath = (unitId: string, ...rest: string[]) =>
  `/driver/units/${[unitId, ...rest].map(encodeURIComponent).join('/')}`;
