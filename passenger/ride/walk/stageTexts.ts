import type { DirectionsRoute } from '@/domain/directions';
import type { RideRequest } from '@/domain/rides';

import { routeFigures } from '../directions';
import { isPickupStage, isAboardStage, type PlannerStage } from '../stage';
import type { DriverEta } from './driverEta';
import { formatWalkingDistance } from './navigation';

interface StageFacts {
  stage: PlannerStage;
  ride?: Pick<RideRequest, 'quickTarget'> | null;
  /** Whether the passenger walks to the meeting point, or is already there. */
  isWalking: boolean;
  isAtMeetingPoint: boolean;
}

interface Headline {
  title: string;
  subtitle: string;
}

const HEADLINES: Partial<Record<PlannerStage, Headline>> = {
  SEARCHING: {
    title: 'Buscando tu Kelto',
    subtitle: 'Estamos encontrando el vehículo que mejor encaje contigo.',
  },
  MATCHED: { title: 'Tu Kelto va por ti', subtitle: 'Sigue su llegada en tiempo real.' },
  DRIVER_NEAR: {
    title: 'Tu Kelto está cerca',
    subtitle: 'Quédate atento en el punto de recogida.',
  },
  DRIVER_ARRIVED: {
    title: 'Tu Kelto llegó',
    subtitle: 'El conductor está esperando en el punto de encuentro.',
  },
  IN_PROGRESS: { title: 'Vas en camino', subtitle: 'Sigue tu recorrido en tiempo real.' },
  NEAR_DESTINATION: {
    title: 'Tu bajada está cerca',
    subtitle: 'Prepárate para finalizar el recorrido.',
  },
  COMPLETED: { title: 'Llegaste', subtitle: 'Tu viaje quedó registrado en Kelto.' },
};

/** `isForVehicle`: whether the screen was opened for a vehicle that the passenger chose. */
export function stageHeadline({
  stage,
  ride,
  isWalking,
  isAtMeetingPoint,
  isForVehicle = false,
}: StageFacts & { isForVehicle?: boolean }): Headline {
  if (stage === 'SEARCHING' && ride?.quickTarget?.automaticSelection) {
    return {
      title: 'Buscando tu KELTO',
      subtitle: 'Ofrecemos tu solicitud a las unidades compatibles, una por una.',
    };
  }
  if (stage === 'SEARCHING' && (ride?.quickTarget?.unitId || isForVehicle)) {
    return {
      title: 'Esperando al conductor',
      subtitle: 'Solicitud enviada únicamente al KELTO elegido.',
    };
  }
  if (stage === 'MATCHED' && isAtMeetingPoint) {
    return { title: 'Estás en el trayecto', subtitle: 'Espera aquí. Tu Kelto viene hacia ti.' };
  }
  if (stage === 'MATCHED' && isWalking) {
    return {
      title: 'Camina al punto seguro del trayecto',
      subtitle: 'Te guiamos mientras tu Kelto se acerca.',
    };
  }
  return (
    HEADLINES[stage] ?? {
      title: '¿A dónde vas?',
      subtitle: 'Elige tu destino y te mostramos la mejor forma de llegar.',
    }
  );
}

interface PillFacts extends StageFacts {
  eta?: Pick<DriverEta, 'km' | 'minutes'> | null;
  /** The distance in a straight line. */
  metersToMeetingPoint: number;
  walkingRoute?: DirectionsRoute | null;
  inTripRoute?: DirectionsRoute | null;
  /** The code of the trayecto that the quote found. */
  routeCode?: string;
  drivingRoute?: DirectionsRoute | null;
}

const WALKED_METERS_A_MINUTE = 80;

/** How many minutes it takes to walk to the meeting point. Estimated while there is no route. */
export const walkMinutes = (route: DirectionsRoute | null | undefined, straightMeters: number) =>
  routeFigures(route).minutes || Math.max(1, Math.ceil(straightMeters / WALKED_METERS_A_MINUTE));

/** The short text on the planner's map. */
export function stagePillText(facts: PillFacts): string {
  const { stage, ride, eta, metersToMeetingPoint, walkingRoute, drivingRoute } = facts;
  if (facts.isAtMeetingPoint) {
    return eta ? `Tu Kelto llega en ${eta.minutes} min` : 'Espera aquí a tu Kelto';
  }
  if (facts.isWalking) {
    const meters = routeFigures(walkingRoute).meters || metersToMeetingPoint;
    const minutes = walkMinutes(walkingRoute, metersToMeetingPoint);
    return `${minutes} min caminando · ${formatWalkingDistance(meters)}`;
  }
  if (isPickupStage(stage) && stage !== 'DRIVER_ARRIVED' && eta) {
    return [`${eta.minutes} min hasta recogerte`, kilometres(eta.km)].filter(Boolean).join(' · ');
  }
  if (stage === 'SEARCHING') {
    return ride?.quickTarget?.unitId ? 'Esperando confirmación' : 'Buscando unidad';
  }
  if (isAboardStage(stage)) {
    if (ride?.quickTarget?.flexibleDropoff) return 'En trayecto · avisa tu parada';
    const { minutes, meters } = routeFigures(facts.inTripRoute);
    if (minutes === 0) return 'En ruta hacia tu bajada';
    const left = [`${minutes} min`, kilometres(meters / 1000)].filter(Boolean).join(' · ');
    return `${left} para tu bajada`;
  }
  if (stage === 'COMPLETED') return 'Viaje completado';
  if (facts.routeCode) return `${facts.routeCode} · trayecto compatible`;
  if (drivingRoute) {
    const { minutes, meters } = routeFigures(drivingRoute);
    return `${(meters / 1000).toFixed(1)} km · ${minutes} min aprox.`;
  }
  return 'Trayecto estimado';
}

const kilometres = (km: number) => (km > 0 ? `${km.toFixed(1)} km` : '');
