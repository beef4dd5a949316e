import { useState } from 'react';
import { ScrollView, Text, useWindowDimensions, View } from 'react-native';

import { createThemedStyleSheet, radius, shadow, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { ComfortIcon } from '@/passenger/trayectos/tracking/ComfortIcon';

import { HomeTimeline } from '../HomeTimeline';
import type { HomeOnScreen } from '../useHomeScreen';
import { arrivalRows, type ListedArrival } from './arrivalRows';

/** Below this window height, the panel is closed at first. The limit grows with the text size. */
const LOW_WINDOW = 520;
/** The same limit while a vehicle's card or the alert's settings are open. */
const ROOMY_WINDOW = 760;

/** The vehicles on a timeline, and as a list. */
export function BottomPanel({ home }: { home: HomeOnScreen }) {
  const { styles, colors } = useThemed(sheet);
  const { height, fontScale } = useWindowDimensions();
  const isRoomNeeded = home.followedUnit !== undefined || home.alert.isOpen;
  const least = (isRoomNeeded ? ROOMY_WINDOW : LOW_WINDOW) * fontScale;
  const isOpen = home.choices.isPanelOpen ?? height >= least;
  const [isListOpen, setIsListOpen] = useState(false);
  const count = home.visibleUnits.length;
  const rows = isOpen && isListOpen ? arrivalRows(home) : [];
  const { approach } = home.asked;

  function emptyText(): string {
    if (approach.isFetching) return 'Calculando llegadas…';
    return home.choices.comfort === 'ANY'
      ? 'Sin unidades compatibles con llegada verificable.'
      : 'Sin unidades con este filtro.';
  }

  return (
    <View style={styles.panel}>
      <View style={styles.head}>
        <Press
          accessibilityLabel={isOpen ? 'Ocultar panel del trayecto' : 'Mostrar panel del trayecto'}
          aria-expanded={isOpen}
          onPress={() => {
            home.choose({ isPanelOpen: !isOpen });
            setIsListOpen(false);
          }}
          style={styles.toggle}
        >
          <Text maxFontSizeMultiplier={1.3} style={styles.title}>
            Movimiento en vivo
          </Text>
          <Icon name={isOpen ? 'chevron-down' : 'chevron-up'} size={18} color={colors.muted} />
        </Press>
        <Press
          accessibilityLabel={isListOpen ? 'Ocultar lista de unidades' : 'Ver lista de unidades'}
          aria-expanded={isListOpen}
          onPress={() => {
            home.choose({ isPanelOpen: true });
            setIsListOpen(!isListOpen);
          }}
          style={styles.toggle}
        >
          <Text maxFontSizeMultiplier={1.3} style={styles.link}>
            {count === 1 ? '1 unidad' : `${count} unidades`}
          </Text>
          <Icon name="list" size={18} color={colors.blueText} />
        </Press>
      </View>
      {isOpen && <HomeTimeline home={home} integrated />}
      {isOpen && isListOpen && (
        <>
          {approach.isError && <Text style={styles.note}>No pudimos calcular las llegadas.</Text>}
          {rows.length === 0 && <Text style={styles.note}>{emptyText()}</Text>}
          <ScrollView style={{ maxHeight: Math.max(68, Math.min(190, height * 0.19)) }}>
            {rows.map((row) => (
              <ArrivalRow
                key={row.id}
                row={row}
                isNext={row.id === home.next?.id}
                isSelected={row.id === home.choices.unitId}
                onPress={() => {
                  setIsListOpen(false);
                  home.selectUnit(row.id);
                }}
              />
            ))}
          </ScrollView>
        </>
      )}
      {isOpen && (
        <Text style={styles.note}>
          {home.followedUnit
            ? 'Vehículo en seguimiento'
            : 'Toca un vehículo para ver su información.'}
        </Text>
      )}
    </View>
  );
}

interface RowProps {
  row: ListedArrival;
  isNext: boolean;
  isSelected: boolean;
  onPress: () => void;
}

function ArrivalRow({ row, isNext, isSelected, onPress }: RowProps) {
  const { styles, colors } = useThemed(sheet);
  const { etaMinutes, roadDistanceMeters: meters, toward } = row;
  const isTimed = row.canReceive && etaMinutes !== null;
  const isPlaced = isTimed && meters !== undefined && Number.isFinite(meters);
  const facts = [isNext && 'Próximo', toward && `Hacia ${toward}`, `${row.seatsAvailable} puestos`];
  return (
    <Press onPress={onPress} style={[styles.row, (isNext || isSelected) && styles.marked]}>
      <Icon name="car" size={20} color={colors.blueText} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {`${row.driverName || 'Conductor KELTO'} · ${row.code || row.id.slice(-4)}`}
        </Text>
        <View style={styles.facts}>
          <Text numberOfLines={1} style={[styles.fact, styles.shrinking]}>
            {facts.filter(Boolean).join(' · ')}
          </Text>
          <ComfortIcon comfort={row.comfort} size={18} />
        </View>
      </View>
      <View style={styles.times}>
        <Text style={styles.name}>{isTimed ? `${etaMinutes} min` : '—'}</Text>
        <Text style={styles.fact}>
          {isPlaced
            ? `${(meters / 1000).toFixed(1)} km`
            : row.hasPassed
              ? 'Ya pasó'
              : 'Llegada sin estimar'}
        </Text>
      </View>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  panel: {
    ...bordered(c),
    ...shadow,
    paddingBottom: 8,
    borderRadius: radius.lg,
  },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: 12,
    paddingHorizontal: 14,
  },
  toggle: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 44 },
  title: { ...texts.strong, color: c.text },
  link: { ...texts.label, color: c.blueText },
  note: { ...texts.note, paddingHorizontal: 14, paddingVertical: 4, color: c.muted },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    minHeight: 52,
    marginHorizontal: 6,
    paddingHorizontal: 8,
    borderRadius: radius.md,
  },
  marked: { backgroundColor: c.sky },
  texts: { flex: 1, minWidth: 0 },
  facts: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrinking: { flexShrink: 1 },
  times: { alignItems: 'flex-end' },
  name: { ...texts.label, color: c.text },
  fact: { ...texts.note, color: c.muted },
}));
