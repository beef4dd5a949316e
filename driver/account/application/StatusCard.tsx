import { Image } from 'expo-image';
import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { KELTO_DRIVER_ART } from '@/core/ui/benefitPictures';
import { Icon } from '@/core/ui/Icon';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { type DriverApplicationStatus, STATUSES } from './statusRules';

interface Props {
  /** Null until it is known. */
  status: DriverApplicationStatus | null;
  pictureHeight: number;
}

export function StatusCard({ status, pictureHeight }: Props) {
  const { styles, colors } = useThemed(sheet);
  if (!status) {
    return (
      <View {...ANNOUNCED_NEWS} style={[styles.card, styles.waiting]}>
        <View style={[styles.bar, styles.short]} />
        <View style={styles.bar} />
        <Spinner size="large" color={colors.brandLime} />
        <Text style={styles.text}>Consultando tu solicitud…</Text>
      </View>
    );
  }
  const { icon, badge, title, text, tint, badgeColor, badgeInk } = STATUSES[status];
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <Icon name={icon} size={21} color={tint} />
        <Text maxFontSizeMultiplier={1.2} style={styles.eyebrow}>
          TU SOLICITUD
        </Text>
        <View style={[styles.badge, { backgroundColor: badgeColor }]}>
          <Text
            numberOfLines={1}
            // Don't enlarge the text: the longest badge just fits.
            maxFontSizeMultiplier={1}
            style={[styles.badgeText, { color: badgeInk }]}
          >
            {badge}
          </Text>
        </View>
      </View>
      <View {...ANNOUNCED_NEWS} style={styles.words}>
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
        <Text style={styles.text}>{text}</Text>
      </View>
      <View style={[styles.frame, { height: pictureHeight }]}>
        <DriverApplicationArtwork />
      </View>
      {(status === 'NOT_STARTED' || status === 'DRAFT') && (
        <View style={styles.head}>
          <Icon name="checkmark-circle" size={18} color={colors.brandLime} />
          <Text style={[styles.text, styles.fill]}>
            Usarás tu misma cuenta y contraseña de Kelto.
          </Text>
        </View>
      )}
    </View>
  );
}

function DriverApplicationArtwork() {
  const { styles } = useThemed(sheet);
  const [isBroken, setIsBroken] = useState(false);
  if (isBroken) {
    return (
      <View
        accessible
        accessibilityRole="image"
        accessibilityLabel="Ilustración de conductor no disponible"
        style={styles.broken}
      >
        <Icon name="car-sport-outline" size={58} color={NAVY} />
        <Text style={styles.brokenText}>Conduce con Kelto</Text>
      </View>
    );
  }
  return (
    <Image
      source={KELTO_DRIVER_ART}
      accessibilityLabel="Conductor con uniforme Kelto y vehículo particular"
      contentFit="contain"
      cachePolicy="memory"
      onError={({ error }) => {
        console.error('[KELTO APPLICATION ART V3] Error al decodificar ilustración', error);
        setIsBroken(true);
      }}
      style={styles.picture}
    />
  );
}

const NAVY = '#071E46';
const PALE = '#C9D8EA';

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1 },
  card: {
    flexGrow: 1,
    justifyContent: 'center',
    gap: 13,
    padding: 17,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: 'rgba(133, 184, 255, 0.28)',
    backgroundColor: c.brandNavy,
  },
  waiting: { alignItems: 'center', minHeight: 300 },
  bar: {
    alignSelf: 'stretch',
    height: 16,
    borderRadius: 8,
    backgroundColor: '#1B3661',
    __keltoFixedColors: true,
  },
  short: { width: '55%' },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  eyebrow: { ...texts.eyebrow, flex: 1, color: PALE, __keltoFixedColors: true },
  badge: { maxWidth: '54%', paddingHorizontal: 10, paddingVertical: 5, borderRadius: 99 },
  badgeText: { ...texts.label, fontSize: 11 },
  words: { gap: 5 },
  title: { fontFamily: fonts.black, fontSize: 21, lineHeight: 26, color: c.white },
  text: { ...texts.body, fontSize: 14, lineHeight: 20, color: PALE, __keltoFixedColors: true },
  frame: { alignItems: 'center' },
  picture: { height: '100%', maxWidth: '100%', aspectRatio: 4 / 3, borderRadius: 18 },
  broken: {
    flex: 1,
    alignSelf: 'stretch',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderRadius: 18,
    backgroundColor: '#EAF1F8',
    __keltoFixedColors: true,
  },
  brokenText: { ...texts.section, color: NAVY, __keltoFixedColors: true },
}));
