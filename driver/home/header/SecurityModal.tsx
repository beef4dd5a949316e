import { Text, View } from 'react-native';

import { isBiometricCancel } from '@/core/session/biometricOffer';
import type { BiometricState } from '@/core/session/biometrics';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { messageOf, useAction } from '@/core/tools/useAction';
import { Button } from '@/core/ui/Button';
import { showKeltoAlert } from '@/core/ui/dialogs';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Sheet } from '@/core/ui/Sheet';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

interface Props {
  open: boolean;
  biometrics: BiometricState;
  onEnable: () => Promise<void>;
  onDisable: () => Promise<void>;
  onClose: () => void;
}

/** Switches biometric sign-in on this phone on and off. */
export function SecurityModal({ open, biometrics, onEnable, onDisable, onClose }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { busy, run } = useAction();
  const { enabled, available, kind, label, reason } = biometrics;

  async function change() {
    try {
      await (enabled ? onDisable() : onEnable());
    } catch (failure) {
      if (isBiometricCancel(failure)) return;
      await showKeltoAlert({
        title: 'No pudimos cambiar la seguridad',
        message: messageOf(failure),
        tone: 'danger',
      });
      return;
    }
    await showKeltoAlert(
      enabled
        ? {
            title: 'Ingreso biométrico desactivado',
            message: 'La próxima vez deberás entrar con tu contraseña.',
            tone: 'info',
            icon: 'lock-closed-outline',
          }
        : {
            title: 'Ingreso biométrico activo',
            message: `La próxima vez podrás entrar con ${label || 'biometría'}.`,
            tone: 'success',
            icon: 'finger-print-outline',
          },
    );
  }

  const state = enabled
    ? `${label} activo en este dispositivo`
    : available
      ? `Activa ${label} para entrar más rápido`
      : reason || 'No disponible en este dispositivo';
  return (
    <Sheet
      open={open}
      eyebrow="ACCESO Y PROTECCIÓN"
      title="Seguridad"
      busy={busy}
      onClose={onClose}
    >
      <Press
        accessibilityRole="switch"
        aria-checked={enabled}
        aria-busy={busy}
        disabled={busy || (!enabled && !available)}
        disabledOpacity={0.5}
        onPress={() => run(change)}
        style={styles.row}
      >
        <Tile icon={kind === 'fingerprint' ? 'finger-print-outline' : 'scan-outline'} />
        <View style={styles.words}>
          <Text style={styles.title}>Huella o Face ID</Text>
          <Text style={styles.text}>{state}</Text>
        </View>
        <View style={[styles.track, enabled && styles.on]}>
          {busy ? (
            <Spinner size="small" color={enabled ? colors.onLime : colors.muted} />
          ) : (
            <View style={styles.knob} />
          )}
        </View>
      </Press>
      <View style={styles.notice}>
        <Icon name="shield-checkmark-outline" size={18} color={colors.green} />
        <Text style={[styles.text, styles.words]}>La biometría se valida en tu dispositivo.</Text>
      </View>
      <View accessible style={styles.row}>
        <Tile icon="key-outline" />
        <View style={styles.words}>
          <Text style={styles.title}>Contraseña</Text>
          <Text style={styles.text}>Gestionar con el correo registrado.</Text>
        </View>
      </View>
      <Button large label="Listo" disabled={busy} onPress={onClose} />
    </Sheet>
  );
}

function Tile({ icon }: { icon: IconName }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.tile}>
      <Icon name={icon} size={21} color={colors.navy} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 12,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  tile: {
    width: 42,
    height: 42,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.surface,
  },
  words: { flex: 1, minWidth: 0 },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.body, lineHeight: 18, color: c.muted },
  track: {
    width: 52,
    height: 31,
    padding: 3,
    borderRadius: 16,
    justifyContent: 'center',
    alignItems: 'flex-start',
    backgroundColor: '#95A6B7',
    __keltoFixedColors: true,
  },
  on: { alignItems: 'flex-end', backgroundColor: c.brandLime },
  knob: {
    width: 25,
    height: 25,
    borderRadius: 13,
    backgroundColor: '#FFFFFF',
    __keltoFixedColors: true,
  },
  notice: { flexDirection: 'row', alignItems: 'center', gap: 9, paddingHorizontal: 4 },
}));
