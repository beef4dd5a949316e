/*
 * Draws a service alert as a compact card whose text is cut to a few lines, and keeps one piece of
 * state: whether the dialog with the whole text is open. Title, colour and icon are worked out
 * once per render and used by both card and dialog, so the two can't disagree.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { ServiceAlert } from '@/domain/corridors';
import { NoticeDialog } from '@/passenger/kit/dialogs/NoticeDialog';

/**
 * `Partial` makes a lookup possibly `undefined`, so the compiler insists on the fallback for types
 * that aren't listed here.
 */
const TONES: Partial<Record<string, { color: string; icon: IconName }>> = {
  DANGER: { color: '#B4232D', icon: 'warning' },
  WARNING: { color: '#945400', icon: 'alert-circle' },
  SUCCESS: { color: '#157347', icon: 'checkmark-circle' },
};

interface Props {
  item: Pick<ServiceAlert, 'id'> & { type?: string; title?: string; message?: string };
}

/** A service alert, shortened. A tap opens the full text. */
export function HomeAlertCard({ item }: Props) {
  const { styles, colors } = useThemed(sheet);
  const [isOpen, setIsOpen] = useState(false);
  // `||` rather than `??`: a title of blanks trims to an empty string, which must fall back too.
  const title = item.title?.trim() || 'Aviso del servicio';
  const message = item.message?.trim();
  // The type is matched in any case, so `danger` finds `DANGER`. A missing type becomes the text
  // `UNDEFINED`, matches nothing and gets the navy megaphone.
  const { color, icon } = TONES[String(item.type).toUpperCase()] ?? {
    color: colors.brandNavy,
    icon: 'megaphone',
  };
  // Built once because the card and the dialog's picture show the same tile.
  const tile = (
    <View style={[styles.tile, { backgroundColor: color }]}>
      <Icon name={icon} size={20} color={colors.white} />
    </View>
  );
  return (
    <>
      <Press
        accessibilityLabel={title}
        accessibilityHint="Abre el aviso completo"
        onPress={() => setIsOpen(true)}
        style={styles.card}
      >
        {tile}
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.title}>
            {title}
          </Text>
          {!!message && (
            <Text numberOfLines={2} style={styles.message}>
              {message}
            </Text>
          )}
        </View>
        <Icon name="chevron-forward" size={18} color={colors.muted} />
      </Press>
      {isOpen && (
        <NoticeDialog
          picture={tile}
          label="Aviso del servicio"
          closeLabel="Cerrar aviso"
          title={title}
          text={message}
          onClose={() => setIsOpen(false)}
        />
      )}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 12,
    borderRadius: radius.lg,
  },
  tile: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...texts.strong, color: c.text },
  message: { ...texts.note, lineHeight: 17, color: c.muted },
}));
