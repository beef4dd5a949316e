import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { texts } from '@/core/ui/texts';

interface Props {
  title: string;
  text: string;
  /** The label of the button that leads to support. */
  help: string;
  /** The ride that a new support case will be about. */
  rideId?: string;
  children?: ReactNode;
}

/** What is wrong with a payment, and the way to support. */
export function PaymentBlock({ title, text, help, rideId, children }: Props) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  return (
    <View style={styles.block}>
      <Text style={styles.title}>{title}</Text>
      <Text style={styles.text}>{text}</Text>
      {children}
      <Button
        kind="quiet"
        label={help}
        onPress={() =>
          router.push({ pathname: '/passenger/(tabs)/profile/support', params: { rideId } })
        }
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  block: {
    ...bordered(c),
    gap: 10,
    padding: 14,
    borderRadius: radius.lg,
  },
  title: { ...texts.section, color: c.text },
  text: { ...texts.body, lineHeight: 19, color: c.muted },
}));
