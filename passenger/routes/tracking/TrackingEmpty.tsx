import { Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { EmptyStateArtwork } from '@/core/ui/EmptyStateArtwork';
import { texts } from '@/core/ui/texts';

interface Props {
  /** Something is filtered out. */
  filtered: boolean;
  onReset: () => void;
}

export function TrackingEmpty({ filtered, onReset }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <Card style={styles.card}>
      <EmptyStateArtwork kind="units" />
      <Text accessibilityRole="header" style={styles.title}>
        {filtered ? 'No hay unidades con este filtro' : 'No hay unidades transmitiendo'}
      </Text>
      <Text style={styles.text}>
        {filtered
          ? 'Muestra todas las unidades o selecciona otro trayecto.'
          : 'Aparecerán cuando los conductores inicien su recorrido.'}
      </Text>
      <Button
        kind="blue"
        icon={filtered ? 'apps' : 'refresh'}
        label={filtered ? 'Mostrar todas' : 'Actualizar'}
        onPress={onReset}
        style={styles.button}
      />
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { alignItems: 'center', gap: 8 },
  title: { ...texts.section, marginTop: 6, textAlign: 'center', color: c.text },
  text: { ...texts.body, textAlign: 'center', color: c.muted },
  button: { alignSelf: 'stretch', marginTop: 6 },
}));
