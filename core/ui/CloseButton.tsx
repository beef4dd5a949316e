import { createSideStyleSheet, useSideThemed } from '@/core/theme/side';

import { Icon } from './Icon';
import { Press } from './Press';

interface Props {
  /** What pressing it does, in one word. */
  label?: string;
  disabled?: boolean;
  onPress: () => void;
}

/** The cross in the corner of a sheet or a dialog. */
export function CloseButton({ label = 'Cerrar', disabled, onPress }: Props) {
  const { styles, colors } = useSideThemed(sheet);
  return (
    <Press accessibilityLabel={label} disabled={disabled} onPress={onPress} style={styles.button}>
      <Icon name="close" size={21} color={colors.text} />
    </Press>
  );
}

const sheet = createSideStyleSheet((c) => ({
  button: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.surfaceAlt,
  },
}));
