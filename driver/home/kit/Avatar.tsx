import { Image } from 'expo-image';
import { type ReactNode, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';

interface Props {
  name?: string | null;
  /** The address of the picture, or "" if there is none. */
  address?: string | null;
  size: number;
  approved: boolean;
  /** Shown in another corner than the mark. */
  children?: ReactNode;
}

/** The driver's picture or initial, with a mark that tells whether the account is approved. */
export function Avatar({ name, address, size, approved, children }: Props) {
  const { styles, colors } = useThemed(sheet);
  // The address that failed to load. It gets another try once a different one has been shown.
  const [failed, setFailed] = useState('');
  if (failed && failed !== address) setFailed('');
  const round = { width: size, height: size, borderRadius: size * 0.36 };
  const mark = Math.max(17, size * 0.3);
  return (
    <View>
      <View style={[styles.frame, round]}>
        {address && address !== failed ? (
          <Image
            source={address}
            aria-hidden
            contentFit="cover"
            onError={() => setFailed(address)}
            style={styles.picture}
          />
        ) : (
          <Text maxFontSizeMultiplier={1} style={[styles.letter, { fontSize: size * 0.4 }]}>
            {(Array.from(name?.trim() ?? '')[0] ?? 'C').toUpperCase()}
          </Text>
        )}
      </View>
      <View
        style={[
          styles.mark,
          { width: mark, height: mark, borderRadius: mark / 2 },
          { backgroundColor: approved ? colors.green : colors.warning },
        ]}
      >
        <Icon name={approved ? 'checkmark' : 'time'} size={mark * 0.6} color={colors.white} />
      </View>
      {children}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  frame: {
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.brandNavy,
  },
  picture: { width: '100%', height: '100%' },
  letter: { fontFamily: fonts.black, color: c.brandLime },
  mark: {
    position: 'absolute',
    right: -4,
    bottom: -4,
    borderWidth: 2,
    borderColor: c.bg,
    alignItems: 'center',
    justifyContent: 'center',
  },
}));
