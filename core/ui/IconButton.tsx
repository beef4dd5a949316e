import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

import { useSideColors } from '@/core/theme/side';

import { Icon, type IconName } from './Icon';
import { Press, type PressProps } from './Press';
import { Spinner } from './Spinner';

interface Props extends Omit<PressProps, 'accessibilityLabel'> {
  icon: IconName;
  /** Only for screen readers. */
  label: string;
  size?: number;
  color?: string;
  /** Whether the action that it has started is still running. */
  busy?: boolean;
  /** Shown on top of the icon. */
  children?: ReactNode;
}

/** A framed button with an icon instead of a label. */
export function IconButton({
  icon,
  label,
  size = 44,
  color,
  busy = false,
  children,
  style,
  ...press
}: Props) {
  const { navy, line, surface } = useSideColors();
  return (
    <Press
      disabled={busy}
      aria-busy={busy}
      {...press}
      accessibilityLabel={label}
      style={[
        styles.button,
        { width: size, height: size, borderColor: line, backgroundColor: surface },
        style,
      ]}
    >
      {busy ? (
        <Spinner size="small" color={color ?? navy} />
      ) : (
        <Icon name={icon} size={21} color={color ?? navy} />
      )}
      {children}
    </Press>
  );
}

const styles = StyleSheet.create({
  button: { alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 14 },
});
