import type { IconName } from '@/core/ui/Icon';
import type { TurnByTurn, TurnStep } from '@/device/navigation/types';

export interface GuidanceBanner {
  instruction: string;
  distanceText: string;
  icon: IconName;
}

export const says = (instruction: string, icon: IconName = 'arrow-up-outline'): GuidanceBanner => ({
  instruction,
  distanceText: '',
  icon,
});

/** The first match counts. */
const MANEUVERS: [RegExp, IconName][] = [
  [/rotonda|redoma|glorieta/, 'sync-outline'],
  [/retorno|u-turn|vuelta en u/, 'return-down-back-outline'],
  [/izquierda/, 'arrow-back-outline'],
  [/derecha/, 'arrow-forward-outline'],
  [/destino|llegaste|llegarás|llegaras/, 'location-outline'],
  [/incorp|salida/, 'git-branch-outline'],
];

export const maneuverIconFromInstruction = (instruction: string): IconName =>
  MANEUVERS.find(([words]) => words.test(instruction.toLowerCase()))?.[1] ?? 'arrow-up-outline';

/** "350 m" or "1.3 km". Empty without a valid distance. */
export function distanceLabel(meters: number | null | undefined): string {
  if (typeof meters !== 'number' || !Number.isFinite(meters) || meters <= 0) return '';
  if (meters < 1000) return `${Math.max(10, Math.round(meters / 10) * 10)} m`;
  return `${(meters / 1000).toFixed(meters < 10_000 ? 1 : 0)} km`;
}

export function readStepInstruction(step: TurnStep): string {
  const texts = [
    step.fullInstructionText,
    step.fullInstructions,
    step.instruction,
    step.fullRoadName,
    step.simpleRoadName,
    step.roadName,
  ];
  return texts.map((text) => text?.trim()).find(Boolean) ?? '';
}

/** Null if the event contains no step. */
export function guidanceFromTurnByTurn(
  event: TurnByTurn | readonly TurnByTurn[] | null | undefined,
): GuidanceBanner | null {
  const told = [event].flat()[0] as TurnByTurn | null | undefined;
  const info = told?.navInfo ?? told;
  const step =
    info?.currentStep ??
    told?.currentStep ??
    (info?.remainingSteps ?? info?.getRemainingSteps)?.[0] ??
    info?.steps?.find(({ isCurrent }) => isCurrent) ??
    info?.steps?.[0];
  if (!step) return null;
  const instruction = readStepInstruction(step) || 'Sigue el recorrido marcado';
  return {
    instruction,
    distanceText: distanceLabel(
      info?.distanceToCurrentStepMeters ??
        step.distanceFromPrevStepMeters ??
        step.distanceMeters ??
        step.distance ??
        info?.distanceToCurrentStep,
    ),
    icon: maneuverIconFromInstruction(instruction),
  };
}

export const VERIFYING = 'Verificando trayecto autorizado…';

/** The text of the banner: the instruction, or why there is none. */
export function bannerInstruction(
  plan: { id?: string; kind?: string; reason?: string } | null,
  banner: GuidanceBanner | null,
): string {
  if (plan?.id) return banner?.instruction ?? VERIFYING;
  if (plan?.kind === 'END') return 'Fin del trayecto. Selecciona el sentido de regreso.';
  if (plan?.kind === 'WAIT') return plan.reason || 'Confirma la parada para continuar.';
  if (plan?.reason === 'PUBLICA_TRAYECTO') return 'Solicita a KELTO que habilite tu trayecto.';
  return plan?.reason === 'FUERA_DEL_TRAYECTO'
    ? 'Fuera del recorrido. Reincorpórate de forma segura.'
    : 'Navegación suspendida: revisa el trayecto y la ubicación.';
}
