import { usePathname } from 'expo-router';
import { useEffect, useState } from 'react';
import { Text, View } from 'react-native';
import { useStore } from 'zustand';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useClearOnReconnect } from '@/core/tools/useClearOnReconnect';
import { useOpenOperation } from '@/core/tools/useOpenOperation';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { RepositionGuidance } from '@/domain/journeys';
import { plural } from '@/domain/plural';

import { useKeltoDriverRealtime } from '../realtime/KeltoDriverRealtimeProvider';
import { AcceptButton } from './AcceptButton';
import { ProposalSheet } from './ProposalSheet';
import { createRepositionOffer } from './repositionOffer';
import { isOperationPath, useChannelNews, usePolling } from './useLiveReload';

const WITH_CHANNEL_MS = 25_000;
const WITHOUT_CHANNEL_MS = 7500;

function useRepositionOffer() {
  const { connected } = useKeltoDriverRealtime();
  const [offer] = useState(() => createRepositionOffer());
  useEffect(() => offer.rest, [offer]);
  const polling = usePolling(offer.poll, connected ? WITH_CHANNEL_MS : WITHOUT_CHANNEL_MS);
  useChannelNews(offer.reload);
  const hide = () => {
    offer.hide();
    polling.postpone();
  };
  const state = useStore(offer.store);
  useClearOnReconnect(state.message, () => offer.store.setState({ message: '' }));
  return { ...state, ...offer, hide };
}

/** Recommends where the unit should go first. It appears over any of the driver's screens. */
export function GlobalRepositionGuidance() {
  const { guidance, busy, message, accept, release, hide } = useRepositionOffer();
  const isAtOperation = isOperationPath(usePathname());
  const openOperation = useOpenOperation();
  if (!guidance) return null;
  const { originZone, targetZone } = guidance;

  async function go() {
    const unitId = await accept();
    if (unitId && !isAtOperation) openOperation({ unitId });
  }
  return (
    <ProposalSheet
      badge="PRÓXIMA DIRECCIÓN KELTO"
      icon="navigate"
      title={`Dirígete a ${originZone.name}`}
      caption="Kelto comparó la demanda y la posición de los demás vehículos antes de recomendarte este movimiento."
      message={message}
      offer={guidance.batchId}
      onHide={hide}
      actions={
        <>
          <AcceptButton
            label={`Ir hacia ${originZone.name}`}
            note={`Kelto te guiará y luego activará ${targetZone.name}`}
            busy={busy}
            onPress={() => void go()}
          />
          <Button
            kind="quiet"
            maxFontSizeMultiplier={1.2}
            label="Ahora no · liberar recomendación"
            disabled={busy}
            onPress={() => void release()}
          />
        </>
      }
    >
      <Way guidance={guidance} />
      <Demand guidance={guidance} />
    </ProposalSheet>
  );
}

function Way({ guidance }: { guidance: RepositionGuidance }) {
  const { styles, colors } = useThemed(sheet);
  const { originZone, targetZone, etaMinutes, distanceKm } = guidance;
  const time = etaMinutes ? `Aprox. ${etaMinutes} min` : 'Cerca de tu posición';
  const distance = distanceKm == null ? '' : ` · ${Number(distanceKm).toFixed(1)} km`;
  return (
    <View style={styles.way}>
      <View accessible style={styles.half}>
        <Text style={styles.eyebrow}>VE PRIMERO A</Text>
        <Text numberOfLines={1} style={styles.zone}>
          {originZone.name}
        </Text>
        <Text style={styles.note}>{time + distance}</Text>
      </View>
      <Icon name="arrow-forward" size={20} color={colors.blueText} />
      <View accessible style={styles.half}>
        <Text style={styles.eyebrow}>DEMANDA HACIA</Text>
        <Text numberOfLines={1} style={styles.zone}>
          {targetZone.name}
        </Text>
        <Text style={styles.note}>Kelto activará esta dirección al llegar</Text>
      </View>
    </View>
  );
}

function Demand({ guidance }: { guidance: RepositionGuidance }) {
  const { styles } = useThemed(sheet);
  const { waitingRequests, waitingSeats, vehiclesNeeded } = guidance;
  const figures: [number, string][] = [
    [waitingRequests, `solicitud${plural(waitingRequests, 'es')}`],
    [waitingSeats, `puesto${plural(waitingSeats)} solicitado${plural(waitingSeats)}`],
    [vehiclesNeeded, `Kelto necesario${plural(vehiclesNeeded)}`],
  ];
  return (
    <>
      <View style={styles.figures}>
        {figures.map(([value, label]) => (
          <View accessible key={label} style={styles.figure}>
            <Text style={styles.value}>{value}</Text>
            <Text style={styles.label}>{label}</Text>
          </View>
        ))}
      </View>
      <Text style={styles.note}>
        Esta recomendación evita kilómetros vacíos y reparte la demanda entre los conductores
        disponibles.
      </Text>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  way: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 14,
    borderRadius: 18,
    backgroundColor: c.softBlue,
  },
  // Both names on one line, even if one note is longer.
  half: { flex: 1, alignSelf: 'stretch', minWidth: 0, gap: 3 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  zone: { ...texts.section, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  figures: { flexDirection: 'row', gap: 8 },
  figure: {
    flex: 1,
    alignItems: 'center',
    paddingVertical: 10,
    paddingHorizontal: 6,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: c.line,
  },
  value: { ...texts.title, color: c.text },
  label: { ...texts.note, textAlign: 'center', color: c.muted },
}));
