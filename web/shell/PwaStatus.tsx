import { usePathname } from 'expo-router';
import { type ReactNode, useState, useSyncExternalStore } from 'react';
import { Text, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useConnected } from '@/core/tools/useConnected';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { installation } from '@/device/installation';

import { install } from './install';
import { useWebPushState } from './useWebPushState';

/** The screens on which alerts are offered. */
const PUSH_PATHS = ['/home', '/passenger', '/passenger/profile', '/passenger/profile/preferences'];

const PUSH_WORDS = {
  available: { text: 'Recibe avisos de tus viajes', button: 'Activar' },
  error: { text: 'Alertas aún no disponibles', button: 'Reintentar' },
  blocked: { text: 'Permite alertas en tu navegador', button: null },
} as const;

/** Messages about the browser itself, above every screen. Without any, it takes no space. */
export function PwaStatus() {
  const { styles, colors } = useThemed(sheet);
  const path = usePathname();
  const { user, loading } = useAuth();
  const isOnline = useConnected() !== false;
  const isInstalled = useSyncExternalStore(installation.subscribe, installation.isInstalled);
  const isOffered = useSyncExternalStore(installation.subscribe, installation.isOffered);
  const [isInstallHidden, setIsInstallHidden] = useState(false);
  const push = useWebPushState(loading ? '' : String(user?.id ?? ''));

  const isPushPath = PUSH_PATHS.includes(path.replace(/(.)\/$/, '$1'));
  const { state } = push;
  const words = isPushPath && state in PUSH_WORDS && PUSH_WORDS[state as keyof typeof PUSH_WORDS];
  return (
    // The start picture stays until the page has text outside this view (public/index.html).
    <View nativeID="kelto-status">
      {words && (
        <Row icon="notifications-outline" text={words.text}>
          {words.button && (
            <RowButton
              label={words.button}
              onPress={state === 'available' ? push.enable : push.retry}
            />
          )}
        </Row>
      )}
      {!isOnline && (
        <View accessibilityRole="alert" style={[styles.row, styles.offline]}>
          <Icon name="cloud-offline-outline" size={18} color="#FFFFFF" />
          <Text style={[styles.text, styles.offlineText]}>
            Sin conexión. No confirmes viajes ni pagos hasta recuperar internet.
          </Text>
        </View>
      )}
      {isOnline && path.startsWith('/passenger/routes') && (
        <Row
          icon="navigate-outline"
          text="Durante la recogida, mantén KELTO abierto para actualizar tu ubicación."
        />
      )}
      {!isInstalled && !isInstallHidden && path !== '/operation' && (
        <Row icon="phone-portrait-outline" text="KELTO web">
          <RowButton
            label={isOffered ? 'Instalar' : 'Cómo instalar'}
            onPress={() => void install()}
          />
          <Press
            accessibilityLabel="Ocultar aviso de instalación"
            hitSlop={8}
            onPress={() => setIsInstallHidden(true)}
            style={styles.close}
          >
            <Icon name="close" size={18} color={colors.muted} />
          </Press>
        </Row>
      )}
    </View>
  );
}

function Row({ icon, text, children }: { icon: IconName; text: string; children?: ReactNode }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.row}>
      <Icon name={icon} size={18} color={colors.blueText} />
      <Text style={styles.text}>{text}</Text>
      {children}
    </View>
  );
}

function RowButton({ label, onPress }: { label: string; onPress: () => void }) {
  const { styles } = useThemed(sheet);
  return (
    <Press onPress={onPress} style={styles.button}>
      <Text style={styles.buttonText}>{label}</Text>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    minHeight: 44,
    paddingVertical: 4,
    paddingHorizontal: 14,
    borderBottomWidth: 1,
    borderBottomColor: c.line,
    backgroundColor: c.surface,
  },
  text: { flex: 1, ...texts.label, fontSize: 12, lineHeight: 16, color: c.text },
  offline: { backgroundColor: '#B3262B', __keltoFixedColors: true },
  offlineText: { color: '#FFFFFF', __keltoFixedColors: true },
  button: {
    minHeight: 34,
    justifyContent: 'center',
    paddingHorizontal: 13,
    borderRadius: 11,
    // As on other navy buttons, this only shows in dark mode.
    borderWidth: 1,
    borderColor: 'rgba(133, 184, 255, 0.28)',
    backgroundColor: c.brandNavy,
  },
  buttonText: { ...texts.label, fontSize: 12, color: c.white },
  close: { width: 28, height: 34, alignItems: 'center', justifyContent: 'center' },
}));
