/** What the ride screen shows, as one value. */
export type PlannerStage =
  | 'PLANNING'
  | 'READY'
  | 'SEARCHING'
  | 'MATCHED'
  | 'DRIVER_NEAR'
  | 'DRIVER_ARRIVED'
  | 'IN_PROGRESS'
  | 'NEAR_DESTINATION'
  | 'COMPLETED';

/** A vehicle has taken the ride, and the passenger isn't in it yet. */
export const awaitsPickup = (stage: PlannerStage) =>
  stage === 'MATCHED' || stage === 'DRIVER_NEAR' || stage === 'DRIVER_ARRIVED';

export const isAboard = (stage: PlannerStage) =>
  stage === 'IN_PROGRESS' || stage === 'NEAR_DESTINATION';
