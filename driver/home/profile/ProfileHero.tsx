import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { Avatar } from '@/driver/home/kit/Avatar';
import { Bar } from '@/driver/kit/Bar';

interface Props {
  name?: string;
  approved: boolean;
  photo: { address: string; busy: boolean; openMenu: () => void };
  /** How much of the profile is filled in, in percent. */
  completion: number;
  /** Undefined while there is no profile to edit. */
  onEdit?: () => void;
}

export function ProfileHero({ name, approved, photo, completion, onEdit }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Card style={styles.card}>
      <View style={styles.person}>
        <Press
          accessibilityLabel="Cambiar foto de perfil"
          aria-busy={photo.busy}
          disabled={photo.busy}
          disabledOpacity={0.65}
          onPress={photo.openMenu}
        >
          <Avatar name={name} address={photo.address} size={82} approved={approved}>
            <View style={styles.camera}>
              {photo.busy ? (
                <Spinner size="small" color={colors.onLime} />
              ) : (
                <Icon name="camera" size={15} color={colors.onLime} />
              )}
            </View>
          </Avatar>
        </Press>
        <View style={styles.words}>
          <Text style={styles.eyebrow}>CONDUCTOR KELTO</Text>
          <Text accessibilityRole="header" maxFontSizeMultiplier={1.2} style={styles.name}>
            {name || 'Conductor'}
          </Text>
          <View style={styles.line}>
            <View
              style={[styles.dot, { backgroundColor: approved ? colors.green : colors.warning }]}
            />
            <Text style={styles.note}>
              {approved ? 'Cuenta verificada para operar' : 'Documentos en revisión'}
            </Text>
          </View>
        </View>
        {onEdit && (
          <Press accessibilityLabel="Editar perfil" onPress={onEdit} style={styles.edit}>
            <Icon name="create-outline" size={18} color={colors.navy} />
          </Press>
        )}
      </View>
      {!photo.address && (
        <View style={styles.missing}>
          <Icon name="alert-circle-outline" size={18} color={colors.warning} />
          <Text style={styles.missingText}>Foto requerida para operar</Text>
        </View>
      )}
      <View style={[styles.line, styles.apart]}>
        <Text style={styles.eyebrow}>PERFIL OPERATIVO</Text>
        <Text style={styles.percent}>{completion}% completo</Text>
      </View>
      <Bar filled={completion / 100} />
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 11 },
  person: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  camera: {
    position: 'absolute',
    left: -5,
    bottom: -5,
    width: 30,
    height: 30,
    borderRadius: 15,
    borderWidth: 2,
    borderColor: c.surface,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.brandLime,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  name: { ...texts.title, fontSize: 18, lineHeight: 23, color: c.text },
  line: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  apart: { justifyContent: 'space-between', marginTop: 2 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  note: { flexShrink: 1, ...texts.note, color: c.muted },
  edit: {
    alignSelf: 'flex-start',
    width: 44,
    height: 44,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.surfaceAlt,
  },
  missing: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    padding: 10,
    borderRadius: 12,
    backgroundColor: c.warningSoft,
  },
  missingText: { ...texts.label, color: c.text },
  percent: { ...texts.label, color: c.text },
}));
