import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { Section } from '@/driver/home/work/homeStore';
import type { HomeData } from '@/driver/home/work/useHomeData';

interface Props {
  data: Pick<HomeData, 'driver' | 'unit' | 'online' | 'photo' | 'trayecto'>;
  onShow: (section: Section) => void;
}

/** The first thing that is missing before the driver can work. */
export function Requirement({ data, onShow }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { driver, unit, online, photo, trayecto } = data;
  if (!driver) return null;
  if (!driver.approved) {
    return (
      <View style={styles.line}>
        <Icon name="shield-outline" size={16} color={colors.warning} />
        <Text style={styles.text}>Cuenta pendiente de aprobación</Text>
      </View>
    );
  }
  if (online) return null;
  if (!unit) {
    return (
      <View style={styles.line}>
        <Icon name="hourglass-outline" size={16} color={colors.warning} />
        <Text style={styles.text}>Aún no tienes una unidad asignada</Text>
      </View>
    );
  }
  const missing = !photo
    ? { text: 'Agrega tu foto para operar', section: 'perfil' as const }
    : !trayecto && !unit.route?.id
      ? { text: 'Elige el trayecto que vas a cubrir', section: 'zonas' as const }
      : null;
  return (
    missing && (
      <Press onPress={() => onShow(missing.section)} style={styles.line}>
        <Text style={styles.text}>{missing.text}</Text>
        <Icon name="chevron-forward" size={15} color={colors.muted} />
      </Press>
    )
  );
}

const sheet = createThemedStyleSheet((c) => ({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 40,
  },
  text: { ...texts.label, color: c.text },
}));
