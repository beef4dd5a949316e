import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { AppHeader } from '@/passenger/kit/AppHeader';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { useUnreadNotifications } from '@/passenger/kit/useUnreadNotifications';
import { useTravel } from '@/passenger/ride/useTravel';
import { useKeltoSpotlight } from '@/passenger/shell/tour/KeltoSpotlightProvider';

import { ActiveRideHomeCard } from './cards/ActiveRideHomeCard';
import { LocationNotice } from './cards/LocationNotice';
import { PhaseBanner } from './cards/PhaseBanner';
import { LocateIcon } from './LocateIcon';
import type { HomeOnScreen } from './useHomeScreen';
import { usePassenger } from './usePassenger';

/** The top of the home: the greeting, and the current ride or the search for a destination. */
export function HomeHead({ home }: { home: HomeOnScreen }) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const { name, firstName, avatarUrl } = usePassenger();
  const { unreadCount } = useUnreadNotifications();
  const { destinationRef, refresh } = useKeltoSpotlight();
  const openTravel = useTravel();
  const { location, isLocating, locate, ride, shown } = home;
  const from = isLocating ? 'Buscando tu ubicación…' : `Desde · ${location.label}`;

  return (
    <>
      <OfflineBar />
      <AppHeader
        compact
        title={`Hola, ${firstName}`}
        avatarName={name}
        avatarUri={avatarUrl}
        unreadCount={unreadCount}
        onAvatar={() => router.navigate('/passenger/(tabs)/profile')}
        onNotifications={() => router.navigate('/passenger/(tabs)/profile/notifications')}
        onSchedule={() => router.navigate('/passenger/(tabs)/profile/scheduled-rides')}
        onLocate={home.locate}
      />
      {home.phase && <PhaseBanner phase={home.phase} onHide={home.hidePhase} />}
      {ride ? (
        <ActiveRideHomeCard
          request={ride}
          hasAvailableKelto={shown.flows.length > 0}
          onPress={() => router.navigate('/passenger/(tabs)/routes')}
        />
      ) : (
        <View style={styles.destination}>
          <Press
            ref={destinationRef}
            accessibilityLabel="Elegir destino"
            accessibilityValue={{ text: from }}
            onLayout={refresh}
            onPress={openTravel}
            style={styles.where}
          >
            <Icon name="search" size={20} color={colors.blueText} />
            <View style={styles.texts}>
              <Text style={styles.question}>¿A dónde vas?</Text>
              <Text numberOfLines={1} style={styles.from}>
                {from}
              </Text>
            </View>
          </Press>
          <Press
            accessibilityLabel="Actualizar ubicación"
            aria-busy={isLocating}
            onPress={locate}
            style={styles.locate}
          >
            <LocateIcon size={20} isLocating={isLocating} />
          </Press>
        </View>
      )}
      {location.status !== 'ready' && !isLocating && (
        <LocationNotice status={location.status} onRetry={locate} />
      )}
      {location.status === 'ready' && location.cached && !isLocating && (
        <Text style={styles.note}>Usando tu última ubicación disponible</Text>
      )}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  destination: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: radius.lg,
  },
  where: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 58,
    paddingLeft: 14,
  },
  texts: { flex: 1, minWidth: 0 },
  question: { ...texts.section, color: c.text },
  from: { ...texts.note, color: c.muted },
  locate: { width: 50, height: 58, alignItems: 'center', justifyContent: 'center' },
  note: { ...texts.note, marginTop: 6, color: c.muted },
}));
