/*
 * Joins three sources into the one object that the home reads: the loaded answers, the choices
 * kept in the home store and the session's user. The order matters. The store's section and unit
 * ids go into the answers, the answers give the lists and the unit, and only then can the trayecto
 * and the direction be worked out from them.
 */
import { useMemo } from 'react';
import { useStore } from 'zustand';

import { useAuth } from '@/core/session/AuthProvider';
import { trayectoSelectionPolicy } from '@/driver/dispatch/trayectos/coverage';
import { isAtWork } from '@/driver/dispatch/unitStatus';
import { absoluteDriverPhotoUrl, driverPhotoUrl } from '@/driver/home/profile/photoAddress';

import { type SelectUnit, selectedDirection, selectedTrayecto } from './choices';
import { useHomeAnswers } from './homeAnswers';
import type { StoreWith } from './homeStore';

export type HomeData = ReturnType<typeof useHomeData>;

/** Combines what the service knows with what the driver has chosen. */
export function useHomeData(home: StoreWith<{ selectUnit: SelectUnit }>) {
  const { user } = useAuth();
  // Each field has its own selector, so a change elsewhere in the store, such as a new push alert,
  // doesn't render this hook's component again.
  const section = useStore(home, (state) => state.section);
  const unitId = useStore(home, (state) => state.unitId);
  const lastUnitId = useStore(home, (state) => state.lastUnitId);
  const trayectoId = useStore(home, (state) => state.trayectoId);
  const ownDirection = useStore(home, (state) => state.direction);
  const answers = useHomeAnswers({ section, unitId, lastUnitId, selectUnit: home.ways.selectUnit });
  const { driver, unit, trayectos, zones, journeyZoneId } = answers;

  const trayecto = selectedTrayecto(trayectos, driver, trayectoId, unit);
  // The journey itself knows best in which direction it goes.
  const kept = zones.find(({ id }) => id === journeyZoneId) ?? ownDirection;
  // Recalculated only when one of these gets a new identity. This is why the answers fall back to
  // shared empty lists instead of creating a new array on each render.
  const policy = useMemo(
    () => trayectoSelectionPolicy(trayecto, trayectos, zones),
    [trayecto, trayectos, zones],
  );
  // `online` and `paused` compare the same status, so they can't both be true.
  return {
    ...answers,
    user,
    online: unit?.status === 'ACTIVE',
    paused: unit?.status === 'PAUSED',
    active: isAtWork(unit),
    approved: driver?.approved === true,
    photo: driverPhotoUrl(driver) || absoluteDriverPhotoUrl(user?.avatarUrl),
    trayecto,
    direction: selectedDirection(zones, kept, trayecto),
    isTrayectoOpen: policy.allowed,
    coverage: policy.ranking,
    recommendedId: policy.recommended?.trayecto.id ?? '',
  };
}
