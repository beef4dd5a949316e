import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

interface Props {
  icon: IconName;
  tone: 'warning' | 'info';
  title?: string;
  text: string;
  onPress: () => void;
}

/** A message that can be tapped, for something that needs attention. */
export function Banner({ icon, tone, title, text, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const isWarning = tone === 'warning';
  return (
    <Press
      onPress={onPress}
      style={[styles.banner, { backgroundColor: isWarning ? colors.warningSoft : colors.infoSoft }]}
    >
      <Icon name={icon} size={22} color={isWarning ? colors.warning : colors.blueText} />
      <View style={styles.words}>
        {!!title && <Text style={styles.title}>{title}</Text>}
        <Text style={styles.text}>{text}</Text>
      </View>
      {!!title && <Icon name="chevron-forward" size={18} color={colors.muted} />}
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 13,
    borderRadius: radius.lg,
  },
  words: { flex: 1, minWidth: 0 },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, lineHeight: 17, color: c.text },
}));
