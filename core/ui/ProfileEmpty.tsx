import { Text, View } from 'react-native';

import { colors, createThemedStyleSheet, fonts, radius } from '@/core/theme/passengerTheme';

import { type ArtworkKind, EmptyStateArtwork } from './EmptyStateArtwork';
import { Icon, type IconName } from './Icon';

interface Props {
  icon?: IconName;
  artwork?: ArtworkKind;
  title: string;
  text: string;
}

export function ProfileEmpty({ icon = 'information-circle-outline', artwork, title, text }: Props) {
  return (
    <View style={[styles.card, artwork && styles.withArtwork]}>
      {artwork ? (
        <EmptyStateArtwork kind={artwork} compact />
      ) : (
        <View style={styles.tile}>
          <Icon name={icon} size={30} color={colors.tealDark} />
        </View>
      )}
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      <Text style={styles.text}>{text}</Text>
    </View>
  );
}

const styles = createThemedStyleSheet((c) => ({
  card: {
    alignItems: 'center',
    gap: 8,
    padding: 20,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  withArtwork: { borderColor: c.skyStrong, backgroundColor: c.surfaceAlt },
  tile: {
    width: 62,
    height: 62,
    borderRadius: 21,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  title: { fontFamily: fonts.black, fontSize: 16, textAlign: 'center', color: c.text },
  text: {
    fontFamily: fonts.medium,
    fontSize: 13,
    lineHeight: 19,
    textAlign: 'center',
    color: c.muted,
  },
}));
