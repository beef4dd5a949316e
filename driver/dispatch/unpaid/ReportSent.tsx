import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

interface Props {
  onOpenCase?: () => void;
  onClose: () => void;
}

export function ReportSent({ onOpenCase, onClose }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.done}>
      <Icon name="checkmark-circle" size={46} color={colors.green} />
      <Text accessibilityRole="header" style={styles.title}>
        Reporte registrado
      </Text>
      <Text style={styles.text}>
        Soporte revisará el pago. Consulta el caso desde Perfil → Soporte.
      </Text>
      <Button
        label={onOpenCase ? 'Ver caso de soporte' : 'Entendido'}
        onPress={onOpenCase ?? onClose}
        style={styles.button}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  done: { alignItems: 'center', gap: 8 },
  title: { ...texts.section, color: c.text },
  text: { ...texts.body, lineHeight: 19, textAlign: 'center', color: c.muted },
  button: { alignSelf: 'stretch', marginTop: 8 },
}));
