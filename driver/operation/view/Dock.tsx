import { useEffect, useRef, useState } from 'react';
import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { useCaughtFocus } from '@/core/ui/useCaughtFocus';
import { isSurchargeDue } from '@/domain/stopChangeTexts';
import { codeOf } from '@/domain/tripPayment';
import { DriverStopChange } from '@/driver/dispatch/cards/DriverStopChange';
import {
  boardedPassengers,
  onwardTitle,
  stopChangePassengers,
  stopNoticePassengers,
  stopOnward,
} from '@/driver/journey/figures';
import { placeLabel } from '@/driver/kit/placeLabel';

import { firstOpenOffer } from '../figures';
import { canAct } from '../gate';
import { BoardedStrip, IN_ONE_ROW } from './BoardedStrip';
import { IdleRow, PausedRow, UnknownRow } from './IdleRow';
import { dropoffNames, hasOfferBar, mainRowOf } from './mainRow';
import { noticeOutsideBar } from './newsOf';
import { NextStopRow } from './NextStopRow';
import { BundleRow, CandidatesRow, RepositionRow } from './OfferRows';
import { isReady, useActions, useOperation } from './operationContext';

const MAIN_ROWS = {
  stop: <NextStopRow />,
  bundle: <BundleRow />,
  reposition: <RepositionRow />,
  candidates: <CandidatesRow />,
  aboard: null,
  idle: <IdleRow />,
  paused: <PausedRow />,
  unknown: <UnknownRow />,
};

/**
 * The panel under the driver's thumb. It shows who is aboard and what to do next. Requests for
 * another drop-off come first, since they need an answer. On a low screen, or if the passengers
 * aboard need a second row, they come last, so that the next stop and new requests stay in sight.
 */
export function Dock({ isLow }: { isLow: boolean }) {
  const { styles } = useThemed(sheet);
  const aboard = useOperation((state) => boardedPassengers(state).length);
  const aboardIsLast = isLow || aboard > IN_ONE_ROW;
  const row = useOperation(mainRowOf);
  const { area, target } = useCaughtFocus(row);
  const scrolling = useBackToTop();
  return (
    <ScrollView {...scrolling} {...area} style={styles.dock} contentContainerStyle={styles.content}>
      <StopChanges />
      {aboard > 0 && !aboardIsLast && <BoardedStrip />}
      {MAIN_ROWS[row] && (
        <View ref={target} tabIndex={-1}>
          {MAIN_ROWS[row]}
        </View>
      )}
      <OnwardBar />
      <StopRequestBar />
      <OfferBar />
      <DropoffBar />
      {aboard > 0 && aboardIsLast && <BoardedStrip />}
    </ScrollView>
  );
}

/**
 * Shows the next stop again once the unit drives off. The driver may have scrolled to the
 * passengers aboard, and can't scroll back while driving. A page under their finger stays where it
 * is.
 */
function useBackToTop() {
  const ref = useRef<ScrollView>(null);
  const isHeld = useRef(false);
  const isDriving = useOperation((state) => state.isDriving);
  useEffect(() => {
    if (isDriving && !isHeld.current) ref.current?.scrollTo({ y: 0 });
  }, [isDriving]);
  return {
    ref,
    onScrollBeginDrag() {
      isHeld.current = true;
    },
    onScrollEndDrag() {
      isHeld.current = false;
    },
  };
}

function StopChanges() {
  const passengers = useOperation(stopChangePassengers);
  return passengers.map((passenger) => {
    const { id, status } = passenger.stopChange;
    // The key includes the status, so that a row doesn't stay open once the request has been
    // accepted and only the payment is left.
    return <StopChange key={`${id} ${status}`} passenger={passenger} />;
  });
}

/**
 * A passenger's request for another drop-off. While the unit is driving, it is a single row.
 * Otherwise it is a card, but in two cases it starts as a row that opens the card: a surcharge can
 * wait until the passenger gets off, and at a stop the card would push the stop's button out of
 * sight. The message that the passenger's balance was too low is always a card.
 */
function StopChange({ passenger }: { passenger: ReturnType<typeof stopChangePassengers>[number] }) {
  const { requestId, passengerName: name, stopChange } = passenger;
  const { refresh } = useActions();
  const unitId = useOperation((state) => state.unitId);
  const ready = useOperation(isReady);
  const moving = useOperation(({ isDriving }) => isDriving);
  const isAtStop = useOperation(({ journey }) => codeOf(journey?.nextStop?.status) === 'ARRIVED');
  const isDue = isSurchargeDue(stopChange);
  const [wasOpened, setOpened] = useState(false);
  const isOpen = wasOpened || !(isDue || isAtStop);
  if (stopChange.isUnaffordable || (isOpen && !moving)) {
    return (
      <DriverStopChange
        unitId={unitId}
        requestId={requestId}
        name={name}
        proposal={stopChange}
        disabled={!ready}
        refresh={refresh}
      />
    );
  }
  return (
    <Bar
      icon={isDue ? 'cash' : 'git-branch'}
      title={isDue ? 'Recargo pendiente de cobro' : 'Solicitud de cambio de parada'}
      text={`${name || 'Pasajero'} · ${moving ? 'Detente en un lugar seguro' : 'Toca para confirmar'}`}
      disabled={moving}
      onPress={() => setOpened(true)}
    />
  );
}

/** Shows offers when the dock's main row is about something else. */
function OfferBar() {
  const { openOffer } = useActions();
  const shows = useOperation(hasOfferBar);
  const count = useOperation(({ candidates }) => candidates.length);
  const offer = useOperation((state) => firstOpenOffer(state) ?? state.candidates[0] ?? null);
  if (!shows || !offer) return null;
  return (
    <Bar
      icon="person-add"
      title={count === 1 ? '1 solicitud compatible' : `${count} solicitudes compatibles`}
      text={placeLabel(offer.pickup.label, 'Punto del recorrido')}
      onPress={() => openOffer(offer.requestId)}
    />
  );
}

/** Shows a passenger who wants to get off while the message bar is about something else. */
function StopRequestBar() {
  const { selectPassenger } = useActions();
  const passenger = useOperation(noticeOutsideBar);
  const count = useOperation((state) => stopNoticePassengers(state).length);
  const mayRead = useOperation(canAct);
  if (!passenger) return null;
  return (
    <Bar
      icon="notifications"
      title={count > 1 ? `Parada solicitada · ${count}` : 'Parada solicitada'}
      text={`${passenger.passengerName || 'Pasajero'} · ${mayRead ? 'Ver aviso' : 'Detente en un lugar seguro'}`}
      onPress={() => selectPassenger(passenger.requestId)}
    />
  );
}

/** Where the driver is led while the main row still asks who got on at the last stop. */
function OnwardBar() {
  const { open } = useActions();
  const stop = useOperation(stopOnward);
  if (!stop) return null;
  return (
    <Bar
      icon="navigate"
      title={onwardTitle(stop)}
      text={stop.label}
      onPress={() => open('stops')}
    />
  );
}

function DropoffBar() {
  const { open } = useActions();
  const names = useOperation(dropoffNames);
  if (!names) return null;
  return (
    <Bar
      icon="exit"
      title="Aviso de bajada · Revisar al detenerte"
      text={names}
      onPress={() => open('stops')}
    />
  );
}

interface BarProps {
  icon: IconName;
  title: string;
  text?: string;
  disabled?: boolean;
  onPress: () => void;
}

function Bar({ icon, title, text, ...press }: BarProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press {...press} disabledOpacity={1} style={styles.bar}>
      <Icon name={icon} size={22} color={colors.text} />
      <View style={styles.words}>
        <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.barTitle}>
          {title}
        </Text>
        {!!text && (
          <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.barText}>
            {text}
          </Text>
        )}
      </View>
      <Icon name="chevron-forward" size={20} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  dock: {
    flexGrow: 0,
    borderTopLeftRadius: 24,
    borderTopRightRadius: 24,
    borderTopWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  content: { gap: 8, paddingHorizontal: 14, paddingVertical: 12 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: 14,
    backgroundColor: c.warningSoft,
  },
  words: { flex: 1, minWidth: 0 },
  barTitle: { ...texts.strong, fontFamily: fonts.black, color: c.text },
  barText: { ...texts.body, color: c.text },
}));
