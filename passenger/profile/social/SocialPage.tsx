import { Text, View } from 'react-native';

import { SOCIAL_HANDLE } from '@/core/settings';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';
import { LOGIN_SOCIALS } from '@/core/ui/LoginSocialLinks';
import { Press } from '@/core/ui/Press';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import { links } from '@/device/links';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { passengerPlatformAlert } from '@/passenger/kit/passengerPlatformAlert';
import { Screen } from '@/passenger/kit/Screen';

const NETWORKS = LOGIN_SOCIALS.filter(({ icon }) => icon !== 'x');

export function KeltoSocialPage() {
  const { styles, colors } = useThemed(sheet);
  const open = (url: string) =>
    links
      .open(url)
      .catch(() =>
        passengerPlatformAlert(
          'No pudimos abrir el enlace',
          'Intenta nuevamente en unos segundos.',
        ),
      );
  return (
    <Screen>
      <OfflineBar />
      <ProfilePageHeader title="Kelto en redes" subtitle={SOCIAL_HANDLE} />
      <View style={styles.page}>
        <Card style={styles.intro}>
          <View style={styles.mark}>
            <KeltoBrandMark size={30} />
          </View>
          <View style={styles.fill}>
            <Text style={styles.title}>Encuéntranos como {SOCIAL_HANDLE}</Text>
            <Text style={styles.note}>
              Novedades, lanzamientos y contenido de la comunidad Kelto.
            </Text>
          </View>
        </Card>
        {NETWORKS.map(({ label, icon, url }) => (
          <Press
            key={label}
            accessibilityRole="link"
            accessibilityLabel={`Abrir ${label} de Kelto`}
            onPress={() => void open(url)}
          >
            <Card style={styles.row}>
              {icon !== 'x' && <Icon name={icon} size={25} color={colors.tealDark} />}
              <View style={styles.fill}>
                <Text style={styles.strong}>{label}</Text>
                <Text style={styles.note}>{SOCIAL_HANDLE}</Text>
              </View>
              <Icon name="open-outline" size={19} color={colors.muted} />
            </Card>
          </Press>
        ))}
      </View>
    </Screen>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { gap: 10 },
  fill: { flex: 1, minWidth: 0, gap: 2 },
  intro: { flexDirection: 'row', alignItems: 'center', gap: 13, marginBottom: 4 },
  mark: {
    // The mark keeps its colours in both themes.
    __keltoFixedColors: true,
    width: 52,
    height: 52,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  title: { ...texts.section, color: c.text },
  strong: { ...texts.strong, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  row: { flexDirection: 'row', alignItems: 'center', gap: 13 },
}));
