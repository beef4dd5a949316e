import { Image, type ImageStyle } from 'expo-image';
import { type ReactNode, useState } from 'react';
import { type StyleProp, Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

interface PictureProps {
  uri: string;
  style: StyleProp<ImageStyle>;
  /** Shown instead of a picture that is missing or doesn't load. */
  children: ReactNode;
}

function Picture({ uri, style, children }: PictureProps) {
  // Try again when the address changes.
  const [failed, setFailed] = useState('');
  if (failed && failed !== uri) setFailed('');
  if (!uri || uri === failed) return children;
  return (
    <Image
      source={uri}
      aria-hidden
      contentFit="cover"
      onError={() => setFailed(uri)}
      style={style}
    />
  );
}

/** The account's photo, which fills its frame. */
export function AccountAvatar({ uri }: { uri: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Picture uri={uri} style={styles.whole}>
      <Icon name="person-outline" size={26} color={colors.tealDark} />
    </Picture>
  );
}

interface Props {
  title: string;
  subtitle?: string;
  photo?: { previewUri: string };
  /** A photo that the account already has. */
  existingUri?: string;
  compact?: boolean;
  /** Whether a new photo is being shrunk, which takes a cheap phone several seconds. */
  busy?: boolean;
  onPress: () => void;
}

/** The largest font scale, since two cards stand side by side. */
const LARGEST = 1.2;

/** Shows one photo of the application, and lets the applicant choose it. */
export function PhotoCard({
  title,
  subtitle,
  photo,
  existingUri,
  compact = false,
  busy = false,
  onPress,
}: Props) {
  const { styles, colors } = useThemed(sheet);
  const uri = photo?.previewUri || existingUri || '';
  const action = uri ? 'Cambiar foto' : 'Agregar foto';
  return (
    <Press
      accessibilityLabel={`${title}. ${action}`}
      aria-busy={busy}
      onPress={onPress}
      style={[styles.card, compact && styles.compact, !!uri && styles.filled]}
    >
      <View style={styles.thumbnail}>
        {busy ? (
          <Spinner size="small" color={colors.tealDark} />
        ) : (
          <Picture uri={uri} style={styles.whole}>
            <Icon name="camera-outline" size={compact ? 22 : 28} color={colors.tealDark} />
          </Picture>
        )}
      </View>
      <View style={styles.words}>
        <Text maxFontSizeMultiplier={LARGEST} style={styles.title}>
          {title}
        </Text>
        {!!subtitle && <Text style={styles.subtitle}>{subtitle}</Text>}
        <Text maxFontSizeMultiplier={LARGEST} style={styles.action}>
          {action}
        </Text>
      </View>
      {!compact && <Icon name="chevron-forward" size={18} color={colors.muted} />}
    </Press>
  );
}

/** Compact cards, two in a row. */
export function PhotoGrid({ children }: { children: ReactNode }) {
  const { styles } = useThemed(sheet);
  return <View style={styles.grid}>{children}</View>;
}

const sheet = createThemedStyleSheet((c) => ({
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 10 },
  whole: { width: '100%', height: '100%' },
  card: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    width: '100%',
    minHeight: 72,
    padding: 11,
    borderRadius: 16,
  },
  compact: { width: '48.6%' },
  filled: { borderColor: c.green },
  thumbnail: {
    width: 46,
    height: 46,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 13,
    backgroundColor: c.softBlue,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...texts.strong, color: c.text },
  subtitle: { ...texts.note, lineHeight: 16, color: c.muted },
  action: { ...texts.label, fontSize: 12, color: c.blue },
}));
