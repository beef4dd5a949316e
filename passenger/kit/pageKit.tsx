import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { Chip, ChipStrip } from './Chips';
import { TextLink } from './TextLink';

/** The blocks that the pages of the passenger's profile are made of. */

interface HeroProps {
  icon: IconName;
  eyebrow?: string;
  title: string;
  description?: string;
  trailing?: ReactNode;
  children?: ReactNode;
  tone?: 'navy' | 'teal' | 'light';
}

export function ModuleHero(props: HeroProps) {
  const { styles, colors } = useThemed(sheet);
  const { icon, eyebrow, title, description, trailing, children, tone = 'navy' } = props;
  const isLight = tone === 'light';
  return (
    <View style={[styles.hero, isLight && styles.lightHero]}>
      <View pointerEvents="none" style={[styles.circle, styles.upperCircle]} />
      <View pointerEvents="none" style={[styles.circle, styles.lowerCircle]} />
      <View style={styles.heroTop}>
        <View style={[styles.heroIcon, isLight && styles.lightHeroIcon]}>
          <Icon name={icon} size={23} color={isLight ? colors.tealDark : colors.brandNavy} />
        </View>
        <View style={styles.fill}>
          {!!eyebrow && (
            <Text style={[styles.eyebrow, tone === 'teal' && styles.whiteText]}>{eyebrow}</Text>
          )}
          <Text accessibilityRole="header" style={[styles.heroTitle, isLight && styles.lightTitle]}>
            {title}
          </Text>
          {!!description && (
            <Text style={[styles.heroText, isLight && styles.lightText]}>{description}</Text>
          )}
        </View>
        {trailing}
      </View>
      {!!children && <View style={styles.heroBody}>{children}</View>}
    </View>
  );
}

interface MetricProps {
  icon: IconName;
  value: string | number;
  label: string;
  tone?: 'default' | 'success' | 'warning';
}

export function MetricPill({ icon, value, label, tone = 'default' }: MetricProps) {
  const { styles, colors } = useThemed(sheet);
  const ink = { success: colors.green, warning: colors.warning, default: colors.tealDark }[tone];
  return (
    <View style={styles.metric}>
      <View style={[styles.metricIcon, { backgroundColor: `${ink}18` }]}>
        <Icon name={icon} size={15} color={ink} />
      </View>
      <View style={styles.shrink}>
        <Text numberOfLines={1} style={styles.metricValue}>
          {value}
        </Text>
        <Text numberOfLines={1} style={styles.metricLabel}>
          {label}
        </Text>
      </View>
    </View>
  );
}

interface ActionProps {
  action?: string;
  onAction?: () => void;
}

export function SectionHeader({
  title,
  subtitle,
  action,
  onAction,
}: { title: string; subtitle?: string } & ActionProps) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.section}>
      <View style={styles.fill}>
        <Text accessibilityRole="header" style={styles.sectionTitle}>
          {title}
        </Text>
        {!!subtitle && <Text style={styles.muted}>{subtitle}</Text>}
      </View>
      {!!action && <TextLink kind="button" label={action} onPress={onAction} />}
    </View>
  );
}

interface Pill {
  key: string;
  label: string;
  icon?: IconName;
  count?: number;
}

interface PillsProps {
  items: readonly Pill[];
  value: string;
  onChange: (key: string) => void;
}

export const HorizontalPills = ({ items, value, onChange }: PillsProps) => (
  <ChipStrip>
    {items.map(({ key, label, icon, count }) => (
      <Chip
        key={key}
        label={label}
        count={count}
        isChosen={key === value}
        picture={(ink) => icon && <Icon name={icon} size={15} color={ink} />}
        onPress={() => onChange(key)}
      />
    ))}
  </ChipStrip>
);

const NOTICE_TONES = {
  success: ['green', 'successSoft'],
  warning: ['warning', 'warningSoft'],
  danger: ['danger', 'dangerSoft'],
  info: ['navy', 'infoSoft'],
} as const;

interface NoticeProps extends ActionProps {
  icon?: IconName;
  title?: string;
  text: string;
  tone?: keyof typeof NOTICE_TONES;
}

export function InlineNotice(props: NoticeProps) {
  const { styles, colors } = useThemed(sheet);
  const { icon = 'information-circle-outline', title, text, tone = 'info' } = props;
  const [ink, soft] = NOTICE_TONES[tone] ?? NOTICE_TONES.info;
  const strong = colors[ink];
  return (
    <View style={[styles.notice, { backgroundColor: colors[soft] }]}>
      <View style={[styles.noticeIcon, { backgroundColor: `${strong}16` }]}>
        <Icon name={icon} size={18} color={strong} />
      </View>
      <View style={styles.fill}>
        {!!title && <Text style={[styles.noticeTitle, { color: strong }]}>{title}</Text>}
        <Text style={styles.noticeText}>{text}</Text>
      </View>
      {!!props.action && props.onAction && (
        <TextLink kind="button" label={props.action} color={strong} onPress={props.onAction} />
      )}
    </View>
  );
}

interface EmptyProps extends ActionProps {
  icon: IconName;
  title: string;
  text: string;
}

export function EmptyPanel({ icon, title, text, action, onAction }: EmptyProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.empty}>
      <View style={styles.emptyIcon}>
        <Icon name={icon} size={27} color={colors.tealDark} />
      </View>
      <Text accessibilityRole="header" style={styles.emptyTitle}>
        {title}
      </Text>
      <Text style={styles.emptyText}>{text}</Text>
      {!!action && onAction && (
        <Button
          kind="blue"
          icon="arrow-forward"
          iconSide="after"
          label={action}
          onPress={onAction}
          style={styles.emptyAction}
        />
      )}
    </View>
  );
}

interface QuickActionProps {
  icon: IconName;
  label: string;
  value?: string;
  onPress: () => void;
  badge?: number;
}

export function QuickAction({ icon, label, value, onPress, badge = 0 }: QuickActionProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press pressedScale={0.99} onPress={onPress} style={styles.shortcut}>
      <View style={styles.shortcutIcon}>
        <Icon name={icon} size={20} color={colors.tealDark} />
        {badge > 0 && (
          <View style={styles.badge}>
            <Text style={styles.badgeText}>{badge > 9 ? '9+' : badge}</Text>
          </View>
        )}
      </View>
      <View style={styles.fill}>
        <Text style={styles.shortcutLabel}>{label}</Text>
        {!!value && (
          <Text numberOfLines={1} style={styles.muted}>
            {value}
          </Text>
        )}
      </View>
      <Icon name="chevron-forward" size={18} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => {
  const centred = { alignItems: 'center', justifyContent: 'center' } as const;
  const card = {
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  };
  return {
    fill: { flex: 1, minWidth: 0 },
    shrink: { flexShrink: 1 },
    muted: { ...texts.note, color: c.muted },
    whiteText: { color: c.white },

    hero: {
      padding: 18,
      borderRadius: radius.xl,
      overflow: 'hidden',
      backgroundColor: c.brandNavy,
    },
    lightHero: { ...bordered(c) },
    circle: { position: 'absolute', borderRadius: 999, backgroundColor: '#B6F000', opacity: 0.07 },
    upperCircle: { width: 150, height: 150, top: -60, right: -40 },
    lowerCircle: { width: 90, height: 90, bottom: -45, left: 30 },
    heroTop: { flexDirection: 'row', alignItems: 'center', gap: 13 },
    heroIcon: { ...centred, width: 48, height: 48, borderRadius: 16, backgroundColor: c.lime },
    lightHeroIcon: { backgroundColor: c.sky },
    eyebrow: { ...texts.eyebrow, color: c.lime },
    heroTitle: { fontFamily: fonts.black, fontSize: 19, color: c.white },
    lightTitle: { color: c.navy },
    heroText: { ...texts.note, lineHeight: 18, color: '#C4D3E6' },
    lightText: { color: c.muted },
    heroBody: {
      marginTop: 15,
      paddingTop: 15,
      borderTopWidth: 1,
      borderTopColor: 'rgba(160, 180, 205, 0.25)',
    },

    metric: {
      ...card,
      flexDirection: 'row',
      alignItems: 'center',
      flexGrow: 1,
      gap: 9,
      minWidth: 110,
      padding: 10,
    },
    metricIcon: { ...centred, width: 32, height: 32, borderRadius: 11 },
    metricValue: { fontFamily: fonts.black, fontSize: 15, color: c.text },
    metricLabel: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },

    section: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      marginTop: 18,
      marginBottom: 10,
    },
    sectionTitle: { ...texts.section, color: c.text },

    notice: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 11,
      padding: 12,
      borderRadius: radius.lg,
      borderWidth: 1,
      borderColor: c.line,
    },
    noticeIcon: { ...centred, width: 36, height: 36, borderRadius: 12 },
    noticeTitle: { ...texts.label },
    noticeText: { ...texts.note, lineHeight: 17, color: c.text },

    empty: { ...card, ...centred, gap: 7, minHeight: 220, padding: 22 },
    emptyIcon: { ...centred, width: 60, height: 60, borderRadius: 20, backgroundColor: c.sky },
    emptyTitle: { ...texts.section, textAlign: 'center', color: c.text },
    emptyText: {
      ...texts.body,
      lineHeight: 19,
      textAlign: 'center',
      color: c.muted,
    },

    emptyAction: { marginTop: 8 },

    shortcut: { ...card, flexDirection: 'row', alignItems: 'center', gap: 12, padding: 12 },
    shortcutIcon: { ...centred, width: 42, height: 42, borderRadius: 14, backgroundColor: c.sky },
    shortcutLabel: { ...texts.strong, color: c.text },
    badge: {
      ...centred,
      position: 'absolute',
      top: -5,
      right: -5,
      minWidth: 20,
      height: 20,
      paddingHorizontal: 3,
      borderRadius: 10,
      borderWidth: 2,
      borderColor: c.white,
      backgroundColor: c.danger,
    },
    badgeText: { fontFamily: fonts.bold, fontSize: 9, color: c.white },
  };
});
