import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';
import { StatusChip } from '@/passenger/kit/StatusChip';
import { moneyUsd } from '@/passenger/ride/money';

import { standing } from './hubTexts';
import type { Hub } from './useHub';
import { usePassengerPhoto } from './usePassengerPhoto';

/** The signed-in passenger, with buttons to change their photo and their details. */
export function IdentityCard({ person, balance, freeRides, reputation }: Hub) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const photo = usePassengerPhoto();
  return (
    <>
      <Card style={styles.card}>
        <View style={styles.top}>
          <Press
            accessibilityLabel="Cambiar foto de perfil"
            aria-busy={photo.busy}
            disabled={photo.busy}
            onPress={photo.openMenu}
          >
            <ProfileAvatar name={person?.name} uri={photo.address} size={70} />
            <View style={styles.badge}>
              <Icon name={photo.busy ? 'hourglass' : 'camera'} size={13} color={colors.onLime} />
            </View>
          </Press>
          <View style={styles.words}>
            <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.name}>
              {person?.name || 'Usuario Kelto'}
            </Text>
            <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.note}>
              {person?.email || 'Cuenta Kelto'}
            </Text>
            <View style={styles.facts}>
              <StatusChip tone="green" label={standing({ reputation })} />
              <Text numberOfLines={1} style={styles.note}>
                {person?.city || 'Maturín'}
              </Text>
            </View>
          </View>
          <IconButton
            icon="pencil"
            label="Editar perfil"
            onPress={() => router.push('/passenger/(tabs)/profile/edit')}
            style={styles.edit}
          />
        </View>
        <View style={styles.metrics}>
          <Metric value={moneyUsd(balance)} label="saldo" />
          <View style={styles.rule} />
          <Metric
            value={`${freeRides ?? '—'}`}
            label={freeRides === 1 ? 'viaje gratis' : 'viajes gratis'}
          />
        </View>
      </Card>
      {!!photo.message && (
        <View {...ANNOUNCED_NEWS}>
          <Press onPress={photo.clearMessage} style={styles.message}>
            <Icon name="alert-circle-outline" size={20} color={colors.warning} />
            <Text style={styles.messageText}>{photo.message}</Text>
            <Icon name="close" size={18} color={colors.muted} />
          </Press>
        </View>
      )}
    </>
  );
}

function Metric({ value, label }: { value: string; label: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View accessible style={styles.metric}>
      <Text maxFontSizeMultiplier={1.4} style={styles.value}>
        {value}
      </Text>
      <Text style={styles.note}>{label}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 14 },
  top: { flexDirection: 'row', alignItems: 'center', gap: 13 },
  badge: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 27,
    height: 27,
    borderRadius: 14,
    borderWidth: 2,
    borderColor: c.surface,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  words: { flex: 1, minWidth: 0, gap: 3 },
  name: { ...texts.section, fontSize: 18, color: c.text },
  note: { ...texts.note, flexShrink: 1, color: c.muted },
  facts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 7, marginTop: 2 },
  edit: { alignSelf: 'flex-start' },
  metrics: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingTop: 13,
    borderTopWidth: 1,
    borderTopColor: c.line,
  },
  metric: { flex: 1, alignItems: 'center', gap: 1 },
  value: { ...texts.title, color: c.text },
  rule: { width: 1, alignSelf: 'stretch', backgroundColor: c.line },
  message: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    padding: 12,
    borderRadius: 14,
    backgroundColor: c.warningSoft,
  },
  messageText: { ...texts.label, flex: 1, color: c.text },
}));
