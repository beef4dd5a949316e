import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, shadow, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

interface Props {
  collapsed: boolean;
  onToggle: () => void;
  label: string;
  compactLabel?: string;
  compactDetail?: string;
  /** What screen readers say for the collapsed notice, instead of all its texts. */
  compactName?: string;
  onCompactPress?: () => void;
  icon: IconName;
  color: string;
  /** Whether the background is navy, in both themes. */
  dark?: boolean;
  /** Whether the collapsed notice is only as wide as its text. */
  compactWidth?: boolean;
  children: ReactNode;
}

/** Larger text would cut off half of what the collapsed notice says. */
const ONE_LINE = { numberOfLines: 1, maxFontSizeMultiplier: 1.2 };

/** A notice on the map that collapses to one row. */
export function CollapsibleMapNotice(props: Props) {
  const { styles, colors } = useThemed(sheet);
  const { collapsed, onToggle, label, compactLabel, compactDetail, icon, color } = props;
  const { dark = false, compactWidth = false } = props;
  const words = [label, compactLabel, compactDetail, 'Ver acceso'].filter(Boolean).join('. ');
  return (
    <View
      style={[
        styles.strip,
        dark && styles.navy,
        { borderLeftColor: color },
        compactWidth && collapsed && styles.narrow,
      ]}
    >
      {collapsed ? (
        <Press
          accessibilityLabel={props.compactName ?? words}
          onPress={props.onCompactPress ?? onToggle}
          style={[styles.line, compactWidth && styles.short]}
        >
          <Icon name={icon} size={17} color={color} />
          <Text {...ONE_LINE} style={[styles.label, dark && styles.onNavy]}>
            {compactLabel || label}
          </Text>
          {!!compactDetail && (
            <Text {...ONE_LINE} style={[styles.detail, dark && styles.onNavy]}>
              {compactDetail}
            </Text>
          )}
        </Press>
      ) : (
        <View style={styles.content}>{props.children}</View>
      )}
      <Press
        accessibilityLabel={`${collapsed ? 'Expandir' : 'Minimizar'} ${label.toLowerCase()}`}
        aria-expanded={!collapsed}
        hitSlop={4}
        onPress={onToggle}
        style={styles.fold}
      >
        <Icon
          name={collapsed ? 'chevron-down' : 'chevron-up'}
          size={18}
          color={dark ? colors.onNavy : colors.muted}
        />
      </Press>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  strip: {
    ...bordered(c),
    ...shadow,
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: radius.md,
    borderLeftWidth: 3,
  },
  navy: { borderColor: c.brandNavy, backgroundColor: c.brandNavy },
  onNavy: { color: c.onNavy },
  narrow: { alignSelf: 'flex-start', maxWidth: '100%' },
  line: {
    flexShrink: 1,
    flexGrow: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 40,
    paddingLeft: 10,
  },
  // On phones, a child that grows would stretch the notice to its maximum width.
  short: { flexGrow: 0 },
  label: { ...texts.label, flexShrink: 1, color: c.text },
  detail: { ...texts.note, flexShrink: 0, color: c.muted },
  content: { flex: 1, minWidth: 0 },
  fold: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
}));
