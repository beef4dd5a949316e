import { type ReactNode, useState } from 'react';
import { Image, type ImageStyle, type StyleProp, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { mediaUrl } from '@/core/ui/mediaUrl';
import { texts } from '@/core/ui/texts';
import type { MatchedJourney } from '@/domain/rides';

import { type IdentifiedUnit, vehicleIdentityText } from './vehicleIdentityText';

interface Props {
  unit?: IdentifiedUnit | null;
  driver?: Partial<MatchedJourney['driver']> | null;
  compact?: boolean;
}

const SURE = '#16875E';
const UNSURE = '#B45309';

/** Helps the waiting passenger recognise the vehicle, above all by its plate. */
export function RideVehicleIdentity({ unit, driver, compact = false }: Props) {
  const { styles, colors } = useThemed(sheet);
  if (!unit) return null;
  const { plate, model, color } = vehicleIdentityText(unit);
  const photoStyle = [styles.photo, compact && styles.smallPhoto];
  return (
    <View style={[styles.block, compact && styles.close]}>
      <View style={styles.row}>
        <Photo
          address={unit.vehiclePhotoUrl}
          label="Fotografía registrada del vehículo"
          style={photoStyle}
        >
          <View style={photoStyle}>
            <Icon name="car-sport" size={compact ? 25 : 33} color={colors.muted} />
          </View>
        </Photo>
        <View style={styles.words}>
          <Text style={styles.eyebrow}>IDENTIFICA TU KELTO</Text>
          <Text
            selectable
            numberOfLines={1}
            adjustsFontSizeToFit
            style={[styles.plate, compact && styles.smallPlate]}
          >
            {plate || 'Placa no disponible'}
          </Text>
          <Text numberOfLines={2} style={styles.model}>
            {[model, color].filter(Boolean).join(' · ')}
          </Text>
          <View style={styles.driver}>
            <Photo address={driver?.avatarUrl} label="Fotografía del conductor" style={styles.face}>
              <View style={styles.face}>
                <Icon name="person" size={13} color={colors.muted} />
              </View>
            </Photo>
            <Text numberOfLines={1} style={styles.name}>
              {driver?.user?.name || 'Conductor Kelto'}
            </Text>
          </View>
        </View>
      </View>
      <View style={styles.hint}>
        <Icon name="shield-checkmark-outline" size={16} color={plate ? SURE : UNSURE} />
        <Text style={styles.hintText}>
          {plate
            ? 'Verifica esta placa antes de abordar.'
            : 'Confirma la identificación del vehículo antes de subir.'}
        </Text>
      </View>
    </View>
  );
}

interface PhotoProps {
  address: unknown;
  label: string;
  style: StyleProp<ImageStyle>;
  /** Shown instead of a picture that is missing or can't be loaded. */
  children: ReactNode;
}

function Photo({ address, label, style, children }: PhotoProps) {
  const uri = mediaUrl(address);
  const [failed, setFailed] = useState('');
  if (!uri || uri === failed) return children;
  return (
    <Image
      source={{ uri }}
      accessible
      role="img"
      accessibilityLabel={label}
      resizeMode="cover"
      style={style}
      onError={() => setFailed(uri)}
    />
  );
}

const sheet = createThemedStyleSheet((c) => ({
  block: { gap: 10 },
  close: { gap: 7 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  photo: {
    width: 92,
    height: 88,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    backgroundColor: c.surfaceAlt,
  },
  smallPhoto: { width: 72, height: 72 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  plate: { fontFamily: fonts.black, fontSize: 22, color: c.text },
  smallPlate: { fontSize: 19 },
  model: { ...texts.body, color: c.text },
  driver: { flexDirection: 'row', alignItems: 'center', gap: 6, marginTop: 2 },
  face: {
    width: 23,
    height: 23,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: c.surfaceAlt,
  },
  name: { ...texts.note, flexShrink: 1, color: c.muted },
  hint: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  hintText: { ...texts.note, flex: 1, color: c.muted },
}));
