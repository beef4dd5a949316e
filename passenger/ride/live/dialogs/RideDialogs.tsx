import { RidePaymentSheet } from '../../payment/RidePaymentSheet';
import { rideStage } from '../figures';
import { useRide, useRideActions } from '../rideContext';
import { ArrivalDialog } from './ArrivalDialog';
import { CancelDialog } from './CancelDialog';
import { IdentityDialog } from './IdentityDialog';
import { PaidDialog } from './PaidDialog';
import { RatingSheet } from './RatingSheet';
import { SafetyDialog } from './SafetyDialog';

/** Everything that can open on top of a ride. The screen in front shows it. */
export const RideDialogs = () => (
  <>
    <Payment />
    <PaidDialog />
    <IdentityDialog />
    <CancelDialog />
    <ArrivalDialog />
    <RatingSheet />
    <SafetyDialog />
  </>
);

function Payment() {
  const { shut } = useRideActions();
  const isOpen = useRide(({ dialogs }) => dialogs.includes('payment'));
  const order = useRide((state) => state.order);
  const isLoading = useRide(({ orderIsLoading }) => orderIsLoading);
  const error = useRide(({ orderError }) => orderError);
  const amount = useRide(({ ride }) => ride?.paymentAmountVes);
  const isOver = useRide((state) => rideStage(state) === 'COMPLETED');
  return (
    <RidePaymentSheet
      visible={isOpen}
      payment={order}
      loading={isLoading}
      error={error}
      fallbackAmountVes={amount}
      completed={isOver}
      onClose={() => shut('payment')}
    />
  );
}
