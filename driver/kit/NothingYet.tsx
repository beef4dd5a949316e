import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

interface Props {
  icon: IconName;
  title?: string;
  text: string;
}

/** The placeholder for a list or page that has nothing to show yet. */
export function NothingYet({ icon, title, text }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.box}>
      <Icon name={icon} size={28} color={colors.muted} />
      {!!title && <Text style={styles.title}>{title}</Text>}
      <Text style={styles.text}>{text}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  box: { alignItems: 'center', justifyContent: 'center', gap: 5, padding: 22 },
  title: { ...texts.strong, color: c.text, textAlign: 'center' },
  text: { ...texts.body, color: c.muted, textAlign: 'center' },
}));
