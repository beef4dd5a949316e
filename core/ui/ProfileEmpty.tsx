/*
 * Shows a card with a picture, a title and a text, for places that have nothing to list. The
 * picture is either a drawing or an icon on a coloured tile, and the drawing also changes the
 * colours of the card.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';

import { Card } from './Card';
import { type ArtworkKind, EmptyStateArtwork } from './EmptyStateArtwork';
import { Icon, type IconName } from './Icon';
import { texts } from './texts';

interface Props {
  icon?: IconName;
  /**
   * Takes precedence: when it is set, `icon` isn't shown.
   */
  artwork?: ArtworkKind;
  title: string;
  text: string;
}

/**
 * With neither `icon` nor `artwork`, the information icon appears, so the card is never without a
 * picture.
 */
export function ProfileEmpty({ icon = 'information-circle-outline', artwork, title, text }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Card style={[styles.card, artwork && styles.withArtwork]}>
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
    </Card>
  );
}

/**
 * `withArtwork` comes after `card` in the style list, so its colours win over earlier ones.
 */
const sheet = createThemedStyleSheet((c) => ({
  card: { alignItems: 'center', gap: 8, padding: 20 },
  withArtwork: { borderColor: c.skyStrong, backgroundColor: c.surfaceAlt },
  tile: {
    width: 62,
    height: 62,
    borderRadius: 21,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  title: { ...texts.section, textAlign: 'center', color: c.text },
  text: {
    ...texts.body,
    lineHeight: 19,
    textAlign: 'center',
    color: c.muted,
  },
}));
