import { View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { localDate } from '@/core/tools/localTime';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { SettingsRow } from '@/core/ui/SettingsRow';
import { LogoutConfirmModal } from '@/passenger/kit/dialogs/LogoutConfirmModal';
import { KeltoScreenLoader } from '@/passenger/kit/loaders/KeltoScreenLoader';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { InlineNotice, ModuleHero, SectionHeader } from '@/passenger/kit/pageKit';
import { Screen } from '@/passenger/kit/Screen';

import { FailedPage } from '../kit/FailedPage';
import { SecurityForms } from './SecurityForms';
import { useSecurityForms } from './useSecurityForms';
import { useSecurityPage } from './useSecurityPage';

export function SecurityPage() {
  const { styles } = useThemed(sheet);
  const { query, email, biometrics, isFingerBusy, logout, ...page } = useSecurityPage();
  const forms = useSecurityForms();

  if (isWaiting(query)) {
    return (
      <KeltoScreenLoader
        eyebrow="SEGURIDAD"
        title="Seguridad"
        subtitle="Revisando la protección de tu cuenta"
        icon="shield-checkmark-outline"
        variant="list"
      />
    );
  }
  if (query.data === undefined) return <FailedPage error={query.error} refetch={query.refetch} />;

  const { enabled, available, kind, label, reason } = biometrics;
  const fingerState = enabled
    ? `${label} activo en este dispositivo`
    : available
      ? `Activa ${label} para entrar más rápido`
      : reason || 'No disponible en este dispositivo';
  const sessions = query.data?.activeSessions || 0;
  // Month and year are enough.
  const since = localDate(query.data?.accountCreatedAt).slice(3) || 'hoy';
  return (
    <Screen>
      <OfflineBar />
      <ProfilePageHeader title="Seguridad" subtitle="Contraseña, sesiones y cuenta" />
      <ModuleHero
        icon="shield-checkmark"
        title="Cuenta protegida"
        description={`${sessions} sesión(es) activas · Cuenta desde ${since}`}
      />
      <SectionHeader title="Acceso" />
      <View style={styles.rows}>
        <SettingsRow
          icon={kind === 'fingerprint' ? 'finger-print-outline' : 'scan-outline'}
          label="Ingreso con huella o Face ID"
          value={isFingerBusy ? 'Actualizando…' : fingerState}
          onPress={enabled || available ? page.toggleBiometrics : undefined}
        />
        <SettingsRow
          icon="key-outline"
          label="Cambiar contraseña"
          value="Actualízala usando tu contraseña actual"
          onPress={() => forms.open('password')}
        />
        <SettingsRow
          icon="phone-portrait-outline"
          label="Sesiones activas"
          value={`${sessions} dispositivos con acceso`}
          onPress={page.confirmRevoke}
        />
        <SettingsRow
          icon="mail-outline"
          label="Correo de recuperación"
          value={email || 'Sin correo'}
        />
      </View>
      <SectionHeader title="Tu cuenta" />
      <View style={styles.rows}>
        {enabled && (
          <SettingsRow
            icon="lock-closed-outline"
            label="Bloquear Kelto"
            value={`Volver a entrar con ${label}`}
            onPress={page.confirmLock}
          />
        )}
        <SettingsRow
          icon="log-out-outline"
          label="Cerrar sesión"
          value="Eliminar la sesión de este dispositivo"
          onPress={logout.ask}
        />
        <SettingsRow
          tone="danger"
          icon="trash-outline"
          label="Eliminar mi cuenta"
          value="Retirar datos personales y bloquear el acceso"
          onPress={() => forms.open('delete')}
        />
        <InlineNotice text="Kelto nunca guarda tu contraseña para el ingreso biométrico. Solo protege una sesión cifrada en este dispositivo." />
      </View>
      <LogoutConfirmModal
        visible={logout.isConfirming}
        busy={logout.busy}
        message="Se eliminará la sesión de este dispositivo. Podrás volver a iniciar sesión cuando quieras."
        onCancel={logout.cancel}
        onConfirm={logout.confirm}
      />
      <SecurityForms {...forms} />
    </Screen>
  );
}

const sheet = createThemedStyleSheet(() => ({
  rows: { gap: 10 },
}));
