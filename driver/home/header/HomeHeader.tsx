import { Image } from 'expo-image';
import { useRouter } from 'expo-router';
import { Animated, Easing, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { Avatar } from '@/driver/home/kit/Avatar';
import { getKeltoReputationLevel } from '@/driver/kit/reputationLevels';
import { useEntrance } from '@/driver/kit/useEntrance';

interface Props {
  firstName: string;
  avatarUrl?: string | null;
  approved: boolean;
  unreadAlerts: number;
  reputationLevelKey?: string | null;
  reputationLabel?: string | null;
  reputationPercent?: number | null;
  onProfile: () => void;
  onAlerts: () => void;
}

/** Greets the driver at the top of "Inicio". */
export function HomeHeader({ firstName, avatarUrl, approved, unreadAlerts, ...props }: Props) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const { reputationLevelKey: key, reputationLabel: label, reputationPercent: percent } = props;
  const level = approved && key ? getKeltoReputationLevel({ key, label, percent }) : null;
  const opacity = useEntrance(110, { curve: Easing.quad });
  const translateY = opacity.interpolate({ inputRange: [0, 1], outputRange: [-8, 0] });
  return (
    <Animated.View style={[styles.header, { opacity, transform: [{ translateY }] }]}>
      <Press onPress={props.onProfile} style={styles.person}>
        <Avatar name={firstName} address={avatarUrl} size={46} approved={approved} />
        <View style={styles.words}>
          <View style={styles.greeting}>
            <Text
              numberOfLines={1}
              adjustsFontSizeToFit
              minimumFontScale={0.7}
              maxFontSizeMultiplier={1.3}
              style={styles.hello}
            >
              Hola, <Text style={styles.name}>{firstName}</Text>
            </Text>
            {level && (
              <Image
                source={level.badge}
                accessibilityLabel={level.label}
                contentFit="contain"
                style={styles.badge}
              />
            )}
          </View>
          <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.state}>
            {approved
              ? (level?.label ?? 'Reputación no disponible')
              : 'Cuenta pendiente de aprobación'}
          </Text>
        </View>
      </Press>
      {approved && (
        <IconButton
          icon="calendar-outline"
          label="Abrir agenda de viajes programados"
          size={46}
          onPress={() => router.push('/agenda')}
        />
      )}
      <IconButton
        icon={unreadAlerts ? 'notifications' : 'notifications-outline'}
        label="Abrir centro de alertas"
        size={46}
        accessibilityValue={unreadAlerts > 0 ? { text: `${unreadAlerts} sin leer` } : undefined}
        onPress={props.onAlerts}
      >
        {unreadAlerts > 0 && (
          <View style={styles.count}>
            <Text maxFontSizeMultiplier={1} style={styles.countText}>
              {unreadAlerts > 9 ? '9+' : unreadAlerts}
            </Text>
          </View>
        )}
      </IconButton>
    </Animated.View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 58 },
  person: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, minWidth: 0 },
  greeting: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  hello: { flexShrink: 1, fontFamily: fonts.bold, fontSize: 18, color: c.text },
  name: { fontFamily: fonts.black, color: c.tealDark },
  badge: { width: 20, height: 20 },
  state: { ...texts.note, color: c.muted },
  count: {
    position: 'absolute',
    top: -5,
    right: -5,
    minWidth: 22,
    height: 22,
    paddingHorizontal: 3,
    borderRadius: 11,
    borderWidth: 2,
    borderColor: c.bg,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.danger,
  },
  countText: { fontFamily: fonts.black, fontSize: 8.8, color: c.white },
}));
