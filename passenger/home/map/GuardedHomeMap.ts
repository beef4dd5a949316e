import { guardedMap } from '@/passenger/maps/guardedMap';

export const GuardedHomeMap = guardedMap(() => import('./HomeMap'));
