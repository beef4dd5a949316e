import { StyleSheet } from 'react-native';

import { radius } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import type { IconName } from '@/core/ui/Icon';

interface Props {
  label: string;
  icon?: IconName;
  loading?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

/** The main action of the passenger's forms. */
export function AuthButton({ icon = 'arrow-forward', ...button }: Props) {
  return (
    <Button
      {...button}
      large
      kind="navy"
      icon={icon}
      iconSide="after"
      pressedOpacity={0.94}
      pressedScale={0.992}
      style={styles.button}
    />
  );
}

const styles = StyleSheet.create({
  button: { borderRadius: radius.md },
});
