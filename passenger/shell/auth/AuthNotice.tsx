import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Icon } from '@/core/ui/Icon';

const TONES = {
  error: { icon: 'alert-circle', ink: 'danger' },
  info: { icon: 'information-circle', ink: 'tealDark' },
  success: { icon: 'checkmark-circle', ink: 'green' },
} as const;

interface Props {
  message?: string;
  tone?: keyof typeof TONES;
}

export function AuthNotice({ message, tone = 'error' }: Props) {
  const { styles, colors } = useThemed(sheet);
  if (!message) return null;
  const look = tone in TONES ? tone : 'error';
  const { icon, ink } = TONES[look];
  return (
    <View
      {...(look === 'error' ? ANNOUNCED_ERROR : ANNOUNCED_NEWS)}
      style={[styles.box, styles[look]]}
    >
      <Icon name={icon} size={18} color={colors[ink]} />
      <Text style={[styles.text, styles[`${look}Text`]]}>{message}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  box: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 9,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderWidth: 1,
    borderRadius: radius.md,
  },
  text: { flex: 1, fontFamily: fonts.regular, fontSize: 11, lineHeight: 16 },
  error: { borderColor: '#FFD2D2', backgroundColor: c.dangerSoft },
  errorText: { color: c.danger },
  info: { borderColor: c.skyStrong, backgroundColor: c.sky },
  infoText: { color: c.navy },
  success: { borderColor: '#BEEAD8', backgroundColor: '#EAF9F2' },
  successText: { color: '#11744F' },
}));
