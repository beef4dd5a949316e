import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback } from 'react';
import { Text, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { EmptyStateArtwork } from '@/core/ui/EmptyStateArtwork';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { AppHeader } from '@/passenger/shell/kit/AppHeader';
import { OfflineBar } from '@/passenger/shell/kit/OfflineBar';
import { Screen } from '@/passenger/shell/kit/Screen';
import { useUnreadNotifications } from '@/passenger/shell/notifications/useUnreadNotifications';
import { useKeltoSpotlight } from '@/passenger/shell/tour/KeltoSpotlightProvider';

/**
 * Holds the place of the home with its map, until that is built: greets, counts the alerts and starts
 * the guided tour.
 */
export function ProvisionalHome() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const { user } = useAuth();
  const { unreadCount } = useUnreadNotifications();
  const { beginOnce, replay, finish, destinationRef, mapRef, refresh } = useKeltoSpotlight();
  const userId = user?.id ?? '';

  useFocusEffect(
    useCallback(() => {
      void beginOnce(userId);
    }, [beginOnce, userId]),
  );

  return (
    <Screen>
      <AppHeader
        title={`Hola, ${user?.name?.split(' ')[0] ?? ''}`}
        subtitle={user?.city}
        avatarName={user?.name}
        avatarUri={user?.avatarUrl}
        onAvatar={() => router.navigate('/passenger/(tabs)/profile')}
        onNotifications={() => router.navigate('/passenger/(tabs)/profile/notifications')}
        unreadCount={unreadCount}
      />
      <OfflineBar />
      <Press
        ref={destinationRef}
        onLayout={refresh}
        onPress={() => {
          finish();
          router.navigate('/passenger/(tabs)/routes');
        }}
        style={styles.destination}
      >
        <Icon name="search" size={20} color={colors.muted} />
        <Text style={styles.destinationText}>Elegir destino</Text>
      </Press>
      <View ref={mapRef} collapsable={false} onLayout={refresh} style={styles.map}>
        <EmptyStateArtwork kind="units" />
        <Text accessibilityRole="header" style={styles.title}>
          En construcción
        </Text>
        <Text style={styles.text}>Aquí verás el mapa con los vehículos cerca de ti.</Text>
      </View>
      <Press accessibilityLabel="Repetir guía de Kelto" onPress={replay} style={styles.help}>
        <Icon name="help-circle-outline" size={20} color={colors.blueText} />
        <Text style={styles.helpText}>Repetir guía</Text>
      </Press>
    </Screen>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  destination: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 52,
    paddingHorizontal: 15,
    borderRadius: radius.md,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  destinationText: { fontFamily: fonts.medium, fontSize: 15, color: c.muted },
  map: {
    gap: 6,
    marginTop: 14,
    padding: 12,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  title: { marginTop: 6, fontFamily: fonts.black, fontSize: 17, color: c.text },
  text: { ...texts.body, color: c.muted },
  help: { flexDirection: 'row', alignItems: 'center', gap: 7, minHeight: 48, marginTop: 8 },
  helpText: { ...texts.strong, color: c.blueText },
}));
