import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { keepLast } from '@/core/tools/keepLast';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { isSurchargeDue } from '@/domain/stopChangeTexts';
import { DriverStopChange } from '@/driver/dispatch/cards/DriverStopChange';
import type { OperationJourney } from '@/driver/journey/readJourney';

import { boardedPassengers, featuredNotice, stopNoticePassengers } from '../figures';
import { canAct } from '../gate';
import type { OperationState } from '../state';
import { BoardedStrip } from './BoardedStrip';
import { IdleRow } from './IdleRow';
import { mainRowOf } from './mainRow';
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
};

/** Under the thumb: who is aboard, and the one thing to do next. */
export function Dock() {
  const { styles } = useThemed(sheet);
  const hasBoarded = useOperation((state) => boardedPassengers(state).length > 0);
  const row = useOperation(mainRowOf);
  return (
    <ScrollView style={styles.dock} contentContainerStyle={styles.content}>
      {hasBoarded && <BoardedStrip />}
      {MAIN_ROWS[row]}
      <StopChanges />
      <StopRequestBar />
      <DropoffBar />
    </ScrollView>
  );
}

const stopChanges = keepLast((journey: OperationJourney | null) =>
  boardedPassengers({ journey }).flatMap(({ requestId, stopChange }) => {
    const isOpen = stopChange && (stopChange.status === 'REQUESTED' || isSurchargeDue(stopChange));
    return requestId && isOpen ? [{ requestId, stopChange }] : [];
  }),
);

function StopChanges() {
  const { refresh } = useActions();
  const changes = useOperation(({ journey }) => stopChanges(journey));
  const unitId = useOperation((state) => state.unitId);
  const ready = useOperation(isReady);
  return changes.map(({ requestId, stopChange }) => (
    <DriverStopChange
      key={stopChange.id}
      unitId={unitId}
      requestId={requestId}
      proposal={stopChange}
      disabled={!ready}
      refresh={refresh}
    />
  ));
}

/** While a payment holds the line above, a passenger who wants to get off shows here. */
function StopRequestBar() {
  const { selectPassenger } = useActions();
  const passenger = useOperation((state) =>
    state.paymentAlerts.length > 0 ? featuredNotice(state) : null,
  );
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

function DropoffBar() {
  const { open } = useActions();
  const hasNews = useOperation(hasDropoffNews);
  if (!hasNews) return null;
  return (
    <Bar icon="exit" title="Aviso de bajada · Revisar al detenerte" onPress={() => open('stops')} />
  );
}

const hasDropoffNews = (state: OperationState) =>
  boardedPassengers(state).some(
    ({ passengerTripConfirmation, dropoffVerification }) =>
      passengerTripConfirmation?.arrival?.answer !== undefined ||
      Boolean(dropoffVerification?.reportedAt || dropoffVerification?.suggestedAt),
  );

interface BarProps {
  icon: IconName;
  title: string;
  text?: string;
  onPress: () => void;
}

function Bar({ icon, title, text, onPress }: BarProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press onPress={onPress} style={styles.bar}>
      <Icon name={icon} size={22} color={colors.text} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.barTitle}>
          {title}
        </Text>
        {!!text && (
          <Text numberOfLines={1} style={styles.barText}>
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
  content: { gap: 12, padding: 14 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 52,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 14,
    backgroundColor: c.warningSoft,
  },
  words: { flex: 1, minWidth: 0 },
  barTitle: { ...texts.strong, fontFamily: fonts.black, color: c.text },
  barText: { ...texts.body, color: c.text },
}));
