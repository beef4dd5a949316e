import type { Fix, Unit } from './unit';

export interface UnitEvent {
  type: 'unit-moved';
  unit: Unit;
  fix: Fix;
}
