/*
 * Shows a back button, the page's title with an optional subtitle, and the avatar of the signed-in
 * user. The user comes from the session, so pages pass only their texts and, if they wish, their
 * own way back.
 */
import { Text, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { useWayBack } from '@/core/tools/useWayBack';

import { IconButton } from './IconButton';
import { ProfileAvatar } from './ProfileAvatar';
import { texts } from './texts';

interface Props {
  title: string;
  subtitle?: string;
  /**
   * Replaces the usual way back, for example for a page that must first leave an inner step.
   */
  onBack?: () => void;
  compact?: boolean;
}

/** The header of the pages behind "Perfil". */
export function ProfilePageHeader({ title, subtitle, onBack, compact = false }: Props) {
  const { styles } = useThemed(sheet);
  // Called even when `onBack` is given, because hooks must run in the same order on each render.
  const goBack = useWayBack('/passenger/(tabs)/profile');
  // There may be no user; the avatar then falls back to its default letter.
  const { user } = useAuth();
  return (
    <View style={[styles.header, compact && styles.compact]}>
      <IconButton icon="arrow-back" label="Volver" onPress={onBack ?? goBack} />
      <View style={styles.texts}>
        <Text style={styles.eyebrow}>MI CUENTA</Text>
        <Text
          accessibilityRole="header"
          numberOfLines={1}
          maxFontSizeMultiplier={1.2}
          style={styles.title}
        >
          {title}
        </Text>
        {!!subtitle && (
          <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.subtitle}>
            {subtitle}
          </Text>
        )}
      </View>
      <View>
        <ProfileAvatar name={user?.name} uri={user?.avatarUrl} size={38} />
        <View style={styles.dot} />
      </View>
    </View>
  );
}

/**
 * `minWidth: 0` lets the texts shrink beside the buttons, so a long title is cut off rather than
 * pushing the avatar out. The dot hangs 1 over the avatar's corner, and its border in the page
 * colour separates the two.
 */
const sheet = createThemedStyleSheet((c) => ({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 66,
    marginBottom: 14,
    borderBottomWidth: 1,
    borderBottomColor: c.line,
  },
  compact: { minHeight: 50, marginBottom: 8 },
  texts: { flex: 1, minWidth: 0 },
  eyebrow: { fontFamily: fonts.bold, fontSize: 9, letterSpacing: 1.2, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 18, color: c.text },
  subtitle: { ...texts.note, color: c.muted },
  dot: {
    position: 'absolute',
    right: -1,
    bottom: -1,
    width: 12,
    height: 12,
    borderRadius: 6,
    borderWidth: 2,
    borderColor: c.background,
    backgroundColor: c.green,
  },
}));
