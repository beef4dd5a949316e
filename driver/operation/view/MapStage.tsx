import { useDeferredValue, useState } from 'react';
import { type LayoutChangeEvent, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press, type PressProps } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import {
  physicalStops,
  stopChangePassengers,
  stopNoticePassengers,
} from '@/driver/journey/figures';

import { directionName, isKnown } from '../figures';
import { hasReachedDirectionEnd, isGuided } from '../gate';
import { CandidateCard } from './CandidateCard';
import { CapacityPopover } from './CapacityPopover';
import { Dock } from './Dock';
import { Hud } from './Hud';
import { dockKey, offerInFront } from './mainRow';
import { MapLayer } from './MapLayer';
import { noticeOutsideBar } from './newsOf';
import { useActions, useOperation } from './operationContext';

/** The dock's height until it has been measured. */
const USUAL_DOCK = 90;
const ABOVE_DOCK = 18;
const BUTTON = 54;
const BUTTON_GAP = 8;
/**
 * The height that stays free between the figures and the buttons, so that the driver's vehicle is
 * visible.
 */
const VEHICLE = 64;
/**
 * The height of the GPS signal and the seats. With less room than this, no figures are shown at
 * all.
 */
const HUD_HEAD = 76;
/**
 * With less height than this, the dock can't show everything at once. It is what the header and the
 * message bar leave of 700 points between the system bars.
 */
const LOW = 560;
/** The minimum height of the passenger list, including the button that marks the unit as full. */
const POPOVER_AT_LEAST = 260;

/** The map, with everything on top of it that the driver needs while driving. */
export function MapStage() {
  const { styles } = useThemed(sheet);
  const [bottomHeight, setBottomHeight] = useState(USUAL_DOCK);
  const offerId = useOperation((state) => offerInFront(state)?.requestId ?? null);
  // Rendering the card takes long, so defer it to let touches through first. But without an offer,
  // the card is empty, so the dock must come back at once.
  const isCardDue = useDeferredValue(offerId !== null);
  const hasCard = isCardDue && offerId !== null;
  const dock = useOperation(dockKey);
  const asks = useOperation(
    (state) => stopChangePassengers(state).length > 0 || noticeOutsideBar(state) !== null,
  );
  // While the map guides the driver, its own banner is at the top.
  const hudTop = useOperation(isGuided) ? 92 : 12;
  const capacityIsOpen = useOperation((state) => state.capacityIsOpen);
  const hasArrived = useOperation(hasReachedDirectionEnd);
  const [stageHeight, setStageHeight] = useState(Infinity);
  const [hudHeight, setHudHeight] = useState(0);
  const buttonsHeight = ABOVE_DOCK + BUTTON + BUTTON_GAP;
  // On a low screen with a tall dock, hide the figures so that the vehicle stays visible.
  const room = stageHeight - hudTop - bottomHeight - buttonsHeight - VEHICLE;
  const dayIsKnown = useOperation(isKnown);
  const hasHud = dayIsKnown && room >= HUD_HEAD;
  const into = (set: (height: number) => void) => (event: LayoutChangeEvent) =>
    set(Math.ceil(event.nativeEvent.layout.height));
  return (
    <View onLayout={into(setStageHeight)} style={styles.stage}>
      <MapLayer
        topOverlayHeight={hudTop + (hasHud ? hudHeight : 0)}
        bottomOverlayHeight={bottomHeight}
      />
      {hasArrived && <ArrivalBanner bottom={bottomHeight + buttonsHeight} />}
      {hasHud && <Hud top={hudTop} room={room} onLayout={into(setHudHeight)} />}
      {dayIsKnown && !capacityIsOpen && <QuickButtons bottom={bottomHeight + ABOVE_DOCK} />}
      <View
        pointerEvents="box-none"
        onLayout={into(setBottomHeight)}
        style={[styles.bottom, (asks || hasCard) && styles.question]}
      >
        {hasCard ? <CandidateCard /> : <Dock isLow={stageHeight < LOW} />}
        <FirstMoment of={hasCard ? offerId : dock} />
      </View>
      {capacityIsOpen && (
        <CapacityPopover
          // It covers the button that opens it, and has one to close it.
          top={hudTop}
          // On a low screen, it covers the dock.
          bottom={Math.max(8, Math.min(bottomHeight + 8, stageHeight - hudTop - POPOVER_AT_LEAST))}
        />
      )}
    </View>
  );
}

function ArrivalBanner({ bottom }: { bottom: number }) {
  const { styles, colors } = useThemed(sheet);
  const { open } = useActions();
  const name = useOperation(directionName);
  return (
    <Press onPress={() => open('direction')} style={[styles.arrival, { bottom }]}>
      <Icon name="flag" size={24} color={colors.text} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.arrivalTitle}>
          Llegaste a {name}
        </Text>
        <Text style={styles.arrivalText}>Elegir dirección de regreso</Text>
      </View>
      <Icon name="chevron-forward" size={22} color={colors.text} />
    </Press>
  );
}

function QuickButtons({ bottom }: { bottom: number }) {
  const { styles } = useThemed(sheet);
  const { open } = useActions();
  const news = useOperation(
    (state) => physicalStops(state).length + stopNoticePassengers(state).length,
  );
  return (
    <View pointerEvents="box-none" style={[styles.quick, { bottom }]}>
      <QuickButton
        icon="list"
        accessibilityLabel={`Paradas y avisos: ${news}`}
        badge={news}
        onPress={() => open('stops')}
      />
      <QuickButton icon="options" accessibilityLabel="Herramientas" onPress={() => open('tools')} />
    </View>
  );
}

interface QuickButtonProps extends PressProps {
  icon: IconName;
  badge?: number;
}

function QuickButton({ icon, badge = 0, ...press }: QuickButtonProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press {...press} style={styles.quickButton}>
      <Icon name={icon} size={25} color={colors.text} />
      {badge > 0 && (
        <View style={styles.badge}>
          <Text maxFontSizeMultiplier={1} style={styles.badgeText}>
            {badge}
          </Text>
        </View>
      )}
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  stage: {
    flex: 1,
    overflow: 'hidden',
    borderRadius: 26,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.previewBackdrop,
  },
  // On a low screen, this is just enough for the next stop with its price and one row below it.
  bottom: { position: 'absolute', left: 0, right: 0, bottom: 0, maxHeight: '56%' },
  // An offer or a request for another drop-off needs room for its text, its price and its buttons.
  // Even with a row for somebody aboard, the next stop and the row of offers must stay in sight.
  question: { maxHeight: '65%' },
  arrival: {
    position: 'absolute',
    left: 12,
    right: 12,
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: '#C5E893',
    backgroundColor: '#F4FDDC',
  },
  words: { flex: 1, minWidth: 0 },
  arrivalTitle: { ...texts.strong, fontSize: 16, color: c.text },
  arrivalText: { ...texts.body, color: c.text },
  quick: { position: 'absolute', left: 12, flexDirection: 'row', gap: BUTTON_GAP },
  quickButton: {
    ...bordered(c),
    width: BUTTON,
    height: BUTTON,
    borderRadius: BUTTON / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  badge: {
    position: 'absolute',
    top: -3,
    right: -3,
    minWidth: 22,
    height: 22,
    paddingHorizontal: 5,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  badgeText: { fontFamily: fonts.black, fontSize: 12, ...texts.onLime },
}));
