import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { CorridorAccess } from '@/domain/corridors';

import { accessDescription } from './accessTexts';

interface Props {
  title: string;
  access: CorridorAccess;
  /** Whether there is room for the whole text. */
  expanded?: boolean;
  /** Whether the map shows the walking route. */
  walkingVisible?: boolean;
  onPress: () => void;
}

/** Says how far the passenger must walk to where the vehicles pass. */
export function CorridorAccessNotice(props: Props) {
  const { title, access, expanded = false, walkingVisible = false, onPress } = props;
  const { styles, colors } = useThemed(sheet);
  if (!access.outsideCorridor) return null;
  const distance = accessDescription(access);
  const caution = walkingVisible ? 'Camino orientativo. Verifica aceras y cruces. ' : '';
  return (
    <Press
      accessibilityLabel={`${title}. ${distance}. ${caution}Ver acceso`}
      onPress={onPress}
      style={styles.notice}
    >
      <Icon name="walk" size={22} color={colors.warning} />
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        <Text numberOfLines={2} style={styles.text}>
          {distance}
        </Text>
        {expanded && walkingVisible && (
          <Text style={styles.text}>Camino orientativo · Verifica aceras y cruces</Text>
        )}
      </View>
      <View style={styles.action}>
        <Text style={styles.actionWord}>Ver acceso</Text>
        <Icon name="chevron-forward" size={16} color={colors.blueText} />
      </View>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    minHeight: 50,
    paddingLeft: 12,
    paddingRight: 4, // next to the button that folds the notice
    paddingVertical: 7,
  },
  texts: { flex: 1, minWidth: 0 },
  title: { ...texts.label, color: c.text },
  text: { ...texts.note, color: c.muted },
  action: { flexDirection: 'row', alignItems: 'center', gap: 2 },
  actionWord: { ...texts.label, color: c.blueText },
}));
