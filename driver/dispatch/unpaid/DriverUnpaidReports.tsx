import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { CloseButton } from '@/core/ui/CloseButton';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';

import { CashReceived } from './CashReceived';
import { ReportForm } from './ReportForm';
import { ReportSent } from './ReportSent';
import { UnpaidTrips } from './UnpaidTrips';
import { type UnpaidReport, useUnpaidReports } from './useUnpaidReports';

interface Props {
  open: boolean;
  onClose: () => void;
  /** Opens the support case. If this is missing, the dialog only says where to find the case. */
  onReported?: (caseId: string) => void;
  /** Whether the driver can report. While driving, they can only read. */
  canAct?: boolean;
  /** Why the driver can't report. The text continues with "para …". */
  hindrance?: string | null;
}

/**
 * Finished trips whose payment was never confirmed. The driver can confirm the cash, or report a
 * trip to support.
 */
export function DriverUnpaidReports({ open, ...props }: Props) {
  // Each opening starts afresh.
  return open ? <Dialog {...props} /> : null;
}

function Dialog({
  onClose,
  onReported,
  canAct = true,
  hindrance = canAct ? null : 'Detente en un lugar seguro',
}: Omit<Props, 'open'>) {
  const { styles } = useThemed(sheet);
  const reports = useUnpaidReports(canAct);
  const { report, selected, action, loading, sending, error } = reports;

  const close = () => {
    if (!sending) onClose();
  };
  const openCase = ({ id }: UnpaidReport) => {
    onReported?.(id);
    onClose();
  };
  return (
    <SafeDialogModal
      visible
      transparent
      animationType="fade"
      aria-label="Pagos pendientes"
      news={report ? 'sent' : selected ? `${action} ${selected.id}` : loading}
      onRequestClose={close}
    >
      <View style={styles.veil}>
        <View accessibilityViewIsModal style={styles.card}>
          <View style={styles.head}>
            <View style={styles.words}>
              <Text accessibilityRole="header" style={styles.title}>
                Pagos pendientes
              </Text>
              <Text style={styles.note}>Viajes finalizados · Reporte a soporte</Text>
            </View>
            <CloseButton disabled={sending} onPress={close} />
          </View>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            style={styles.scroll}
            contentContainerStyle={styles.content}
          >
            {!!error && (
              <Text {...ANNOUNCED_ERROR} style={styles.error}>
                {error}
              </Text>
            )}
            {hindrance && <Text style={styles.note}>{hindrance} para enviar un reporte.</Text>}
            {report ? (
              <ReportSent onOpenCase={onReported && (() => openCase(report))} onClose={close} />
            ) : selected && action === 'confirm' ? (
              <CashReceived trip={selected} reports={reports} canAct={canAct} />
            ) : selected ? (
              <ReportForm trip={selected} reports={reports} canAct={canAct} />
            ) : (
              <UnpaidTrips
                reports={reports}
                canAct={canAct}
                onOpenReport={onReported ? openCase : reports.showReport}
              />
            )}
          </ScrollView>
        </View>
      </View>
    </SafeDialogModal>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  veil: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 18,
    backgroundColor: DIALOG_VEIL,
  },
  card: {
    width: '100%',
    maxWidth: 480,
    maxHeight: '100%',
    padding: 18,
    borderRadius: 24,
    backgroundColor: c.surface,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 12 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...texts.title, color: c.text },
  note: { ...texts.note, color: c.muted },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 12 },
  error: { ...texts.label, lineHeight: 18, color: c.danger },
}));
