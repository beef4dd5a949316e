/*
 * Centres an artwork, a heading and a message in a card, with a button below them if the caller
 * gives one. It holds no state: the texts and what the button does come from the parent.
 */
import { Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { type ArtworkKind, EmptyStateArtwork } from '@/core/ui/EmptyStateArtwork';
import { texts } from '@/core/ui/texts';

interface Props {
  artwork: ArtworkKind;
  title: string;
  message: string;
  /**
   * The button needs both a label and `onAction`. With only one of them, or with an empty label,
   * no button is drawn.
   */
  action?: string;
  onAction?: () => void;
}

/** Shown in place of an empty list. */
export function HomeEmpty({ artwork, title, message, action, onAction }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <Card style={styles.card}>
      <EmptyStateArtwork kind={artwork} />
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      <Text style={styles.text}>{message}</Text>
      {!!action && onAction && (
        <Button kind="blue" label={action} onPress={onAction} style={styles.button} />
      )}
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { alignItems: 'center', gap: 8 },
  title: { ...texts.section, marginTop: 6, textAlign: 'center', color: c.text },
  text: { ...texts.body, textAlign: 'center', color: c.muted },
  button: { alignSelf: 'stretch', marginTop: 6 },
}));
