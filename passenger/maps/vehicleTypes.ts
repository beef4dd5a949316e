export type VehicleShape = 'bus' | 'buseta' | 'car';

export function normalizeVehicleType(type?: string | null): VehicleShape {
  const text = String(type ?? '')
    .trim()
    .toUpperCase();
  if (text === 'BUS' || /AUTOB[UÚ]S/.test(text)) return 'bus';
  return /BUSETA|VAN|MICRO/.test(text) ? 'buseta' : 'car';
}

const ICONS = { bus: 'bus', buseta: 'van-passenger', car: 'car-side' } as const;

export const vehicleIconName = (type?: string | null) => ICONS[normalizeVehicleType(type)];
