import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';

interface Props {
  title: string;
  subtitle?: string;
  eyebrow?: string;
  compact?: boolean;
  avatarUri?: string | null;
  avatarName?: string;
  onAvatar?: () => void;
  onNotifications?: () => void;
  unreadCount?: number;
  onSchedule?: () => void;
  onLocate?: () => void;
}

export function AppHeader(props: Props) {
  const { styles, colors } = useThemed(sheet);
  const { title, subtitle, eyebrow, compact = false, unreadCount = 0 } = props;
  const { onAvatar, onNotifications, onSchedule, onLocate } = props;
  const action = { size: compact ? 37 : 42, hitSlop: 4 };
  return (
    <View style={styles.header}>
      {onAvatar && (
        <Press accessibilityLabel="Abrir mi perfil" onPress={onAvatar}>
          <ProfileAvatar name={props.avatarName} uri={props.avatarUri} size={compact ? 42 : 54} />
          <View style={styles.verified}>
            <Icon name="checkmark" size={9} color={colors.white} />
          </View>
        </Press>
      )}
      <View style={styles.texts}>
        {!!eyebrow && <Text style={styles.eyebrow}>{eyebrow}</Text>}
        <Text
          accessibilityRole="header"
          // Room for a long name on a small phone. Larger text would break the name itself.
          numberOfLines={2}
          maxFontSizeMultiplier={1.2}
          style={[styles.title, compact && styles.compactTitle]}
        >
          {title}
        </Text>
        {!!subtitle && (
          <Text numberOfLines={1} maxFontSizeMultiplier={1.5} style={styles.subtitle}>
            {subtitle}
          </Text>
        )}
      </View>
      {(onNotifications || onSchedule || onLocate) && (
        <View style={styles.actions}>
          {onNotifications && (
            <IconButton
              {...action}
              icon={unreadCount ? 'notifications' : 'notifications-outline'}
              label="Abrir alertas"
              accessibilityValue={unreadCount ? { text: `${unreadCount} sin leer` } : undefined}
              onPress={onNotifications}
            >
              {unreadCount !== 0 && (
                <View style={styles.badge}>
                  <Text maxFontSizeMultiplier={1.2} style={styles.badgeText}>
                    {unreadCount > 9 ? '9+' : unreadCount}
                  </Text>
                </View>
              )}
            </IconButton>
          )}
          {onSchedule && (
            <IconButton
              {...action}
              icon="calendar-outline"
              label="Programar viaje"
              onPress={onSchedule}
            />
          )}
          {onLocate && (
            <IconButton {...action} icon="locate" label="Actualizar ubicación" onPress={onLocate} />
          )}
        </View>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  header: { flexDirection: 'row', alignItems: 'center', gap: 11, marginBottom: 14 },
  verified: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    width: 16,
    height: 16,
    borderRadius: 8,
    borderWidth: 2,
    borderColor: c.surface,
    backgroundColor: c.green,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, minWidth: 0 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 24, color: c.text },
  compactTitle: { fontSize: 19, lineHeight: 23 },
  subtitle: { ...texts.note, color: c.muted },
  actions: { flexDirection: 'row', gap: 7 },
  badge: {
    position: 'absolute',
    top: -5,
    right: -5,
    minWidth: 18,
    height: 18,
    paddingHorizontal: 4,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.danger,
  },
  badgeText: { fontFamily: fonts.bold, fontSize: 10, color: c.white },
}));
