import { StyleSheet } from 'react-native';

import { useColors } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

interface Props {
  isFavorite: boolean;
  /** The driver's name. */
  name: string;
  disabled: boolean;
  onPress: () => void;
}

export function HeartButton({ isFavorite, name, disabled, onPress }: Props) {
  const colors = useColors();
  return (
    <Press
      accessibilityLabel={`${isFavorite ? 'Quitar de' : 'Agregar a'} favoritos: ${name}`}
      disabled={disabled}
      onPress={onPress}
      style={styles.button}
    >
      <Icon
        name={isFavorite ? 'heart' : 'heart-outline'}
        size={22}
        color={isFavorite ? colors.danger : colors.muted}
      />
    </Press>
  );
}

const styles = StyleSheet.create({
  button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
