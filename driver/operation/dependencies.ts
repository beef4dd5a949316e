import { useAuth } from '@/core/session/AuthProvider';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { isManualKeltoPayment } from '@/domain/tripPayment';
import { getKeltoAutopilotEnabled } from '@/driver/dispatch/autopilotFlag';
import { offerSeconds } from '@/driver/dispatch/offerLabels';
import { useKeltoDriverRealtime } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';
import { DriverUnpaidReports } from '@/driver/dispatch/unpaid/DriverUnpaidReports';
import {
  activePassenger,
  electronic,
  initials,
  newElectronicPayments,
  paid,
  seatPassengers,
} from '@/driver/journey/passengers';
import { keltoBoardingPaymentReady } from '@/driver/journey/paymentRules';
import {
  isTerminalStop,
  nextPhysicalKeltoStop,
  physicalKeltoStops,
  pickupWaitRemainingSeconds,
  stopTransitionIssue,
} from '@/driver/journey/stopRules';

const collaborators = () => ({
  activePassenger,
  electronic,
  paid,
  initials,
  seatPassengers,
  newElectronicPayments,
  nextPhysicalKeltoStop,
  physicalKeltoStops,
  isTerminalStop,
  pickupWaitRemainingSeconds,
  stopTransitionIssue,
  keltoBoardingPaymentReady,
  isManualKeltoPayment,
  offerSeconds,
  useKeltoDriverTheme,
  useKeltoDriverRealtime,
  useAuth,
  getKeltoAutopilotEnabled,
  ProfileAvatar,
  DriverUnpaidReports,
});

/**
 * Throws if an import is missing. With circular imports, a name can stay undefined until somebody
 * uses it. It is better not to open the operation screen at all than to let it fail with passengers
 * aboard.
 */
export function assertOperationDependencies(
  known: Record<string, unknown> = collaborators(),
): void {
  const missing = Object.keys(known).filter((name) => !known[name]);
  if (missing.length > 0) {
    throw new Error(`KELTO_OPERATION_DEPENDENCY: ${missing.join(', ')}`);
  }
}
