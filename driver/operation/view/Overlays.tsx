import { useIsFocused } from 'expo-router';

import { DriverUnpaidReports } from '@/driver/dispatch/unpaid/DriverUnpaidReports';
import { selectedPassenger } from '@/driver/journey/figures';

import { isCovered, offerOnSheet, paymentShows, waitShows } from '../figures';
import { canSettle, hindranceOf } from '../gate';
import { alertToRead } from '../notices';
import { DaySummary } from './DaySummary';
import { ConfirmationDialog } from './dialogs/ConfirmationDialog';
import { PaymentAlertDialog } from './dialogs/PaymentAlertDialog';
import { PaymentDialog } from './dialogs/PaymentDialog';
import { PickupWaitDialog } from './dialogs/PickupWaitDialog';
import { useActions, useOperation } from './operationContext';
import { DirectionSheet } from './sheets/DirectionSheet';
import { IncidentSheet } from './sheets/IncidentSheet';
import { OfferSheet } from './sheets/OfferSheet';
import { PassengerSheet } from './sheets/PassengerSheet';
import { StopsSheet } from './sheets/StopsSheet';
import { ToolsSheet } from './sheets/ToolsSheet';

/**
 * The dialogs and sheets over the page. They are removed while another screen is in front, because
 * they would cover that one too.
 */
export function Overlays() {
  return useIsFocused() && <OpenOverlays />;
}

/** Renders only what is open. Later ones appear above earlier ones. */
function OpenOverlays() {
  const sheet = useOperation((state) => state.sheet);
  const shows = useOperation((state) => ({
    alert: alertToRead(state) !== null,
    passenger: !isCovered(state) && selectedPassenger(state) !== null,
    offer: offerOnSheet(state) !== null,
    wait: waitShows(state),
    payment: paymentShows(state),
    question: state.question !== null,
    summary: state.summary !== null,
  }));
  return (
    <>
      {shows.alert && <PaymentAlertDialog />}
      {shows.passenger && <PassengerSheet />}
      {sheet === 'stops' && <StopsSheet />}
      {sheet === 'direction' && <DirectionSheet />}
      {sheet === 'unpaid' && <UnpaidReports />}
      {sheet === 'tools' && <ToolsSheet />}
      {shows.offer && <OfferSheet />}
      {shows.wait && <PickupWaitDialog />}
      {shows.payment && <PaymentDialog />}
      {shows.question && <ConfirmationDialog />}
      {sheet === 'incident' && <IncidentSheet />}
      {shows.summary && <DaySummary />}
    </>
  );
}

function UnpaidReports() {
  const { closeSheet } = useActions();
  const mayAct = useOperation(canSettle);
  const hindrance = useOperation(hindranceOf);
  return <DriverUnpaidReports open onClose={closeSheet} canAct={mayAct} hindrance={hindrance} />;
}
