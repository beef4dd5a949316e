import { useState } from 'react';

import { useColors } from '@/core/theme/passengerTheme';
import { routeColor } from '@/passenger/kit/routeColors';

import { routeDetails } from '../state/routeDetails';
import type { Home } from '../useHome';
import { accessDistanceLabel } from './accessTexts';
import { CollapsibleMapNotice } from './CollapsibleMapNotice';
import { CorridorAccessNotice } from './CorridorAccessNotice';
import { RouteSummary, UNKNOWN_FARE } from './RouteSummary';

interface Props {
  home: Pick<Home, 'shown' | 'ride'>;
  onPress: () => void;
}

/** The trayecto that the map shows, and what a seat costs. */
export function RouteNotice({ home: { shown }, onPress }: Props) {
  const [isFolded, setIsFolded] = useState(true);
  const { route, direction } = shown;
  if (!route) return null;
  const details = routeDetails(route, direction);
  return (
    <CollapsibleMapNotice
      collapsed={isFolded}
      onToggle={() => setIsFolded(!isFolded)}
      label="Información del trayecto"
      compactLabel={details.name}
      compactDetail={details.fare ?? UNKNOWN_FARE}
      onCompactPress={onPress}
      icon="map-outline"
      dark
      color={routeColor(route.color)}
    >
      <RouteSummary details={details} sense={direction?.direction} onPress={onPress} />
    </CollapsibleMapNotice>
  );
}

/**
 * How far a passenger outside the trayecto must walk. `expanded`: whether it is on the expanded
 * map.
 */
export function AccessNotice({
  home: { shown, ride },
  expanded = false,
  onPress,
}: Props & { expanded?: boolean }) {
  const colors = useColors();
  const [isFolded, setIsFolded] = useState(true);
  const { access, isOutsideCorridor, walkingLine } = shown;
  if (!access || !isOutsideCorridor) return null;
  const distance = accessDistanceLabel(access);
  return (
    <CollapsibleMapNotice
      collapsed={isFolded}
      onToggle={() => setIsFolded(!isFolded)}
      label={expanded ? 'Aviso de caminata' : 'Estás fuera del trayecto'}
      compactLabel={expanded ? 'Acceso a pie' : distance ? 'A pie' : 'Acceso'}
      compactDetail={distance ?? 'Por confirmar'}
      compactName={
        expanded
          ? `Estás fuera del trayecto. ${distance ?? 'Distancia por confirmar'}. Ver acceso`
          : undefined
      }
      onCompactPress={onPress}
      compactWidth
      icon="walk"
      color={colors.warning}
    >
      <CorridorAccessNotice
        access={access}
        expanded={expanded}
        walkingVisible={!ride && walkingLine.length > 1}
        onPress={onPress}
      />
    </CollapsibleMapNotice>
  );
}
