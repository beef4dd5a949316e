import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { SettingsRow } from '@/core/ui/SettingsRow';
import { texts } from '@/core/ui/texts';
import { ThemeChoice } from '@/core/ui/ThemeChoice';
import { AppHeader } from '@/passenger/kit/AppHeader';
import { LogoutConfirmModal } from '@/passenger/kit/dialogs/LogoutConfirmModal';
import { useKeltoTheme } from '@/passenger/kit/KeltoThemeProvider';
import { KeltoScreenLoader } from '@/passenger/kit/loaders/KeltoScreenLoader';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { SectionHeader } from '@/passenger/kit/pageKit';
import { Screen } from '@/passenger/kit/Screen';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { FailedPage } from '../kit/FailedPage';
import { useLogout } from '../security/useLogout';
import { accountActions, freeRidesTitle, type HubLink, quickActions } from './hubTexts';
import { IdentityCard } from './IdentityCard';
import { useHub } from './useHub';

export function Profile() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const hub = useHub();
  const logout = useLogout();
  const { profile } = hub;

  if (isWaiting(profile)) {
    return (
      <KeltoScreenLoader
        eyebrow="TU CUENTA"
        title="Mi perfil"
        subtitle="Preparando tu información personal"
        icon="person-circle-outline"
        variant="profile"
      />
    );
  }
  if (profile.isLoadingError) return <FailedPage error={profile.error} refetch={profile.refetch} />;
  return (
    <Screen>
      <OfflineBar />
      <AppHeader
        eyebrow="TU CUENTA"
        title="Mi perfil"
        subtitle="Identidad, beneficios y seguridad"
        unreadCount={hub.unread}
        onNotifications={() => router.push('/passenger/(tabs)/profile/notifications')}
      />
      <View style={styles.cards}>
        <IdentityCard {...hub} />
        <PassengerAppearance />
        <Press
          onPress={() => router.push('/passenger/(tabs)/profile/referrals')}
          style={styles.banner}
        >
          <View style={styles.gift}>
            <Icon name="gift" size={23} color={colors.brandNavy} />
          </View>
          <View style={styles.words}>
            <Text style={styles.eyebrow}>INVITA Y GANA</Text>
            <Text style={styles.bannerTitle}>{freeRidesTitle(hub.freeRides)}</Text>
            <Text style={styles.bannerText}>
              Cada invitado que complete su primer viaje exitoso te regala 1 viaje.
            </Text>
          </View>
          <Icon name="chevron-forward" size={18} color={colors.white} />
        </Press>
      </View>
      <SectionHeader title="Tu cuenta" subtitle="Lo que usas en cada viaje" />
      <View style={styles.grid}>
        {quickActions(hub).map((link) => (
          <ProfileQuickAction key={link.label} {...link} onPress={() => router.push(link.path)} />
        ))}
      </View>
      <SectionHeader
        title="Cuenta y privacidad"
        subtitle="Datos personales, preferencias y seguridad"
      />
      <View style={styles.rows}>
        <SettingsRow
          icon="swap-horizontal-outline"
          label="Cambiar a conductor"
          value="Accede a tu panel de conductor"
          onPress={() => router.replace('/mode')}
        />
        {accountActions(hub).map(({ path, ...link }) => (
          <SettingsRow key={link.label} {...link} onPress={() => router.push(path)} />
        ))}
        <SettingsRow
          tone="danger"
          icon="log-out-outline"
          label="Cerrar sesión"
          value="Salir de Kelto en este dispositivo"
          onPress={logout.ask}
        />
      </View>
      <LogoutConfirmModal
        visible={logout.isConfirming}
        busy={logout.busy}
        onCancel={logout.cancel}
        onConfirm={logout.confirm}
      />
    </Screen>
  );
}

function PassengerAppearance() {
  const { mode, setMode } = useKeltoTheme();
  return <ThemeChoice mode={mode} setMode={setMode} />;
}

function ProfileQuickAction({ icon, label, value, onPress }: HubLink & { onPress: () => void }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press onPress={onPress} style={[styles.tile, useWordRoom(112)]}>
      <Card style={styles.tileCard}>
        <View style={styles.line}>
          <View style={styles.icon}>
            <Icon name={icon} size={20} color={colors.tealDark} />
          </View>
          <Icon name="chevron-forward" size={17} color={colors.muted} />
        </View>
        <Text numberOfLines={2} style={styles.label}>
          {label}
        </Text>
        {!!value && (
          <Text numberOfLines={1} style={styles.value}>
            {value}
          </Text>
        )}
      </Card>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  cards: { gap: 12, marginTop: 12 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 13,
    padding: 16,
    borderRadius: radius.xl,
    backgroundColor: c.brandNavy,
  },
  gift: {
    width: 46,
    height: 46,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  eyebrow: { ...texts.eyebrow, color: c.lime },
  bannerTitle: { ...texts.section, color: c.white },
  bannerText: { ...texts.note, lineHeight: 17, color: '#C4D3E6' },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: { flexBasis: '47%', flexGrow: 1 },
  tileCard: { flexGrow: 1, gap: 4, padding: 13 },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    marginBottom: 5,
  },
  icon: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  label: { ...texts.strong, color: c.text },
  value: { ...texts.note, fontSize: 11, color: c.muted },
  rows: { gap: 10 },
}));
