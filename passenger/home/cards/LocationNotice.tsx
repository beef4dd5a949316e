import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { links } from '@/device/links';
import type { LocationResult } from '@/passenger/maps/deviceLocation';
import { IN_SETTINGS } from '@/passenger/maps/missingLocation';

interface Notice {
  icon: IconName;
  title: string;
  text: string;
  isInSettings?: boolean;
}

const NOTICES: Record<Exclude<LocationResult['status'], 'ready'>, Notice> = {
  disabled: {
    ...IN_SETTINGS.disabled,
    icon: 'location-outline',
    isInSettings: true,
  },
  denied: {
    ...IN_SETTINGS.denied,
    icon: 'shield-outline',
    isInSettings: true,
  },
  error: {
    icon: 'navigate-outline',
    title: 'No logramos ubicarte',
    text: 'Mostramos Maturín como referencia mientras reintentamos.',
  },
};

interface Props {
  status: keyof typeof NOTICES;
  onRetry: () => void;
}

/** Says why the passenger's position is missing, and offers a way to fix that. */
export function LocationNotice({ status, onRetry }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { icon, title, text, isInSettings = false } = NOTICES[status];
  return (
    <View {...ANNOUNCED_NEWS} style={styles.notice}>
      <Icon name={icon} size={20} color={colors.warning} />
      <View style={styles.texts}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.text}>{text}</Text>
      </View>
      <Button
        kind="quiet"
        label={isInSettings ? 'Ajustes' : 'Reintentar'}
        onPress={isInSettings ? () => void links.openSettings().catch(onRetry) : onRetry}
        style={styles.button}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginTop: 8,
    paddingLeft: 12,
    paddingRight: 8,
    paddingVertical: 8,
    borderRadius: radius.md,
    backgroundColor: c.warningSoft,
  },
  texts: { flex: 1, minWidth: 0 },
  title: { ...texts.label, color: c.text },
  text: { ...texts.note, color: c.muted },
  button: { minHeight: 44, paddingHorizontal: 12 },
}));
