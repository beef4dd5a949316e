import { Text, useWindowDimensions, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import type { Camera } from './useCamera';

/**
 * On screens narrower than this, the buttons have no text. It would need a second row, which would
 * cover the vehicle.
 */
const NARROW = 385;

interface Props {
  camera: Camera;
  bottom: number;
  onExplore: () => void;
}

/** Buttons to move the map by hand, to return to the vehicle, and to change the zoom. */
export function CameraButtons({ camera, bottom, onExplore }: Props) {
  const { styles } = useThemed(sheet);
  const { exploring, wide, manualZoom, follow, flipZoom } = camera;
  return (
    <View pointerEvents="box-none" style={[styles.row, { bottom }]}>
      <MapButton
        icon={exploring ? 'locate' : 'hand-left-outline'}
        text={exploring ? 'Centrar' : 'Explorar'}
        label={exploring ? 'Volver a seguir mi vehículo' : 'Explorar mapa manualmente'}
        onPress={exploring ? follow : onExplore}
      />
      <MapButton
        icon={wide ? 'contract-outline' : 'expand-outline'}
        text={wide ? 'Acercar' : 'Ampliar'}
        label="Cambiar amplitud del mapa"
        onPress={flipZoom}
      />
      {manualZoom && (
        <MapButton
          icon="navigate-outline"
          text="Auto"
          label="Volver a zoom automático"
          onPress={follow}
        />
      )}
    </View>
  );
}

interface MapButtonProps {
  icon: IconName;
  text: string;
  label: string;
  onPress: () => void;
}

function MapButton({ icon, text, label, onPress }: MapButtonProps) {
  const { styles, colors } = useThemed(sheet);
  const isNarrow = useWindowDimensions().width < NARROW;
  return (
    <Press accessibilityLabel={label} onPress={onPress} style={styles.button}>
      <Icon name={icon} size={19} color={colors.text} />
      {!isNarrow && (
        <Text maxFontSizeMultiplier={1.1} style={styles.text}>
          {text}
        </Text>
      )}
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  // The screen's own buttons are on the left. Buttons that don't fit move to a row above.
  row: {
    position: 'absolute',
    left: 136,
    right: 10,
    flexDirection: 'row',
    flexWrap: 'wrap-reverse',
    justifyContent: 'flex-end',
    gap: 8,
  },
  button: {
    ...bordered(c),
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 13,
    borderRadius: 24,
  },
  text: { ...texts.label, color: c.text },
}));
