/*
 * Draws the home's bottom bar, with four section tabs around a raised middle button. It keeps no
 * state: the parent passes the current section in and learns of presses through the two callbacks.
 */
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import type { Section } from '@/driver/home/work/homeStore';

import { NavItem } from './NavItem';
import { OperateNavButton } from './OperateNavButton';

/** Without the phone's safe area below it. */
export const BAR_HEIGHT = 60;

interface Props {
  section: Section;
  /**
   * Lights up the middle button in whatever section is open, so it can be active together with a
   * tab.
   */
  online: boolean;
  onChoose: (section: Section) => void;
  onOperate: () => void;
}

/** The bar at the bottom: the home's sections, with the button for the operation in the middle. */
export function BottomBar({ section, online, onChoose, onOperate }: Props) {
  const { styles } = useThemed(sheet);
  // The inset is added to both the height and the bottom padding, so the items stay clear of it:
  // an inset of 34 makes the bar 94 high with 34 of padding. Without an inset, 3 of padding
  // remain.
  const { bottom } = useSafeAreaInsets();
  const item = (name: Section) => ({
    active: section === name,
    onPress: () => onChoose(name),
  });
  return (
    <View
      role="tablist"
      style={[styles.bar, { height: BAR_HEIGHT + bottom, paddingBottom: Math.max(bottom, 3) }]}
    >
      <NavItem icon="home" label="Inicio" {...item('inicio')} />
      <NavItem icon="cash" label="Ganancias" {...item('ganancias')} />
      <OperateNavButton active={section === 'zonas' || online} onPress={onOperate} />
      <NavItem icon="stats-chart" label="Actividad" {...item('actividad')} />
      <NavItem icon="person" label="Perfil" {...item('perfil')} />
    </View>
  );
}

/**
 * Absolute positioning lays the bar over the content and reserves no room, so content behind it
 * needs its own space at the bottom.
 */
const sheet = createThemedStyleSheet((c) => ({
  bar: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    zIndex: 20,
    flexDirection: 'row',
    justifyContent: 'center',
    paddingTop: 2,
    backgroundColor: c.brandNavy,
  },
}));
