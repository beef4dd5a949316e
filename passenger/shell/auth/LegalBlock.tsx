import { Text, View } from 'react-native';

import { PUBLIC_PRIVACY_URL, PUBLIC_TERMS_URL } from '@/core/settings';
import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { TextLink } from '@/passenger/kit/TextLink';

interface Props {
  isAccepted: boolean;
  disabled: boolean;
  /** Unticks the box, or opens the document: only accepting it there ticks the box. */
  onPressBox: () => void;
  onRead: () => void;
  onOpenPage: (url: string, name: string) => void;
}

export function LegalBlock({ isAccepted, disabled, onPressBox, onRead, onOpenPage }: Props) {
  const { styles, colors } = useThemed(sheet);
  const links: [string, () => void][] = [
    ['Leer condiciones de pasajero', onRead],
    ['Términos públicos', () => onOpenPage(PUBLIC_TERMS_URL, 'los términos públicos')],
    ['Privacidad', () => onOpenPage(PUBLIC_PRIVACY_URL, 'la política de privacidad')],
  ];
  return (
    <View style={styles.block}>
      <Press
        accessibilityRole="checkbox"
        accessibilityLabel={
          isAccepted ? 'Desmarcar aceptación de términos' : 'Abrir términos para leer y aceptar'
        }
        aria-checked={isAccepted}
        disabled={disabled}
        onPress={onPressBox}
        style={styles.row}
      >
        <Icon
          name={isAccepted ? 'checkbox' : 'square-outline'}
          size={25}
          color={isAccepted ? colors.green : colors.muted}
        />
        <Text style={styles.text}>Acepto los términos y condiciones de pasajero de Kelto.</Text>
      </Press>
      {!isAccepted && (
        <Text style={styles.hint}>
          Toca la casilla para leer el documento y confirmar tu aceptación.
        </Text>
      )}
      <View style={styles.links}>
        {links.map(([label, onPress]) => (
          <TextLink key={label} label={label} onPress={onPress} />
        ))}
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  block: { gap: 8, paddingHorizontal: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11, minHeight: 48 },
  text: { flex: 1, fontFamily: fonts.medium, fontSize: 14, lineHeight: 20, color: c.text },
  hint: { ...texts.note, lineHeight: 17, color: c.muted },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 18, rowGap: 26, paddingTop: 8 },
}));
