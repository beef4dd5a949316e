import { useState } from 'react';

import { useColors } from '@/core/theme/passengerTheme';
import { routeColor } from '@/passenger/kit/routeColors';

import { routeDetails } from '../state/routeDetails';
import { leadsToMeeting } from '../state/walk';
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

/** How far the passenger must walk. `expanded`: whether it is on the expanded map. */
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
  // The walk to a meeting point may lead along the trayecto.
  const title = leadsToMeeting(ride) ? 'Tu punto de encuentro' : 'Estás fuera del trayecto';
  return (
    <CollapsibleMapNotice
      collapsed={isFolded}
      onToggle={() => setIsFolded(!isFolded)}
      label={expanded ? 'Aviso de caminata' : title}
      compactLabel={expanded ? 'Acceso a pie' : distance ? 'A pie' : 'Acceso'}
      compactDetail={distance ?? 'Por confirmar'}
      compactName={
        expanded ? `${title}. ${distance ?? 'Distancia por confirmar'}. Ver acceso` : undefined
      }
      onCompactPress={onPress}
      compactWidth
      icon="walk"
      color={colors.warning}
    >
      <CorridorAccessNotice
        title={title}
        access={access}
        expanded={expanded}
        walkingVisible={!ride && walkingLine.length > 1}
        onPress={onPress}
      />
    </CollapsibleMapNotice>
  );
}
