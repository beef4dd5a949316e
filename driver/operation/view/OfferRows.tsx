import { useWindowDimensions } from 'react-native';

import { useColors } from '@/core/theme/driverTheme';
import { plural } from '@/domain/plural';
import { bundleRiders } from '@/driver/dispatch/overlays/bundleTexts';

import { DockAction, DockIcon, DockRow } from './DockRow';
import { isReady, useActions, useOperation } from './operationContext';

export function BundleRow() {
  const colors = useColors();
  const { acceptBundle } = useActions();
  const bundle = useOperation((state) => state.bundle);
  const ready = useOperation(isReady);
  const busy = useOperation((state) => state.busy);
  if (!bundle) return null;
  const count = bundleRiders(bundle);
  const { totalDetourMinutes, recommendedSeats, onboardProtected, combinedPlan } = bundle;
  return (
    <DockRow
      picture={<DockIcon name="people" color={colors.onLime} tile={colors.lime} />}
      kicker={combinedPlan ? 'RUTA COMPARTIDA OPTIMIZADA' : 'RECOMENDACIÓN KELTO'}
      title={`${count} pasajero${plural(count)} compatible${plural(count)}`}
      meta={`+${totalDetourMinutes} min · ${recommendedSeats} puesto${plural(recommendedSeats)}${onboardProtected ? ' · pasajeros a bordo protegidos' : ''}`}
      action={
        <DockAction
          word="Agregar"
          icon="add"
          busy={busy}
          disabled={!ready}
          onPress={acceptBundle}
        />
      }
    />
  );
}

export function RepositionRow() {
  const colors = useColors();
  const name = useOperation(({ guidance }) => guidance?.originZone.name);
  return (
    <DockRow
      picture={<DockIcon name="navigate" color={colors.onLime} tile={colors.lime} />}
      kicker="REPOSICIONAMIENTO"
      title={`Ve hacia ${name}`}
      meta="Luego Kelto ajustará tu dirección automáticamente"
    />
  );
}

/** On narrower screens, the title takes the picture's place. Otherwise it breaks after the number. */
const NARROW = 400;

export function CandidatesRow() {
  const colors = useColors();
  const isNarrow = useWindowDimensions().width < NARROW;
  const { openOffer } = useActions();
  const count = useOperation(({ candidates }) => candidates.length);
  const first = useOperation(({ candidates }) => candidates[0]?.requestId);
  return (
    <DockRow
      picture={
        !isNarrow && <DockIcon name="person-add" color={colors.blueText} tile={colors.softBlue} />
      }
      kicker="PASAJEROS COMPATIBLES"
      title={`${count} recomendaci${count === 1 ? 'ón' : 'ones'}`}
      meta="Revisa solo las que requieren tu decisión"
      action={<DockAction word="Ver" icon="eye" onPress={() => openOffer(first)} />}
    />
  );
}
