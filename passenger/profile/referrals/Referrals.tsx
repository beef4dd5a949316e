import { Text, View } from 'react-native';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { localDate } from '@/core/tools/localTime';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { ProfileEmpty } from '@/core/ui/ProfileEmpty';
import { texts } from '@/core/ui/texts';
import type { Referrals as Summary } from '@/domain/passengers';
import { InlineNotice } from '@/passenger/kit/pageKit';
import { shareText } from '@/passenger/kit/shareText';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { AnswerPage } from '../kit/AnswerPage';

export const useReferrals = () =>
  useScreenQuery({
    queryKey: passengerKeys.referrals,
    queryFn: () => read<Summary>('/client/referrals'),
  });

export const ReferralsScreen = () => (
  <AnswerPage
    query={useReferrals()}
    title="Invita y gana"
    subtitle="1 invitado exitoso = 1 viaje gratis"
    waiting="Preparando tus invitaciones…"
    canRefresh
  >
    {(summary) => <Page {...summary} />}
  </AnswerPage>
);

function Page(summary: Summary) {
  const { styles, colors } = useThemed(sheet);
  const { code, availableFreeRides, earnedFreeRides, redeemedFreeRides, invites = [] } = summary;
  return (
    <View style={styles.page}>
      <View style={styles.hero}>
        <View style={styles.gift}>
          <Icon name="gift" size={23} color={colors.brandNavy} />
        </View>
        <Text style={styles.eyebrow}>TU CÓDIGO</Text>
        <Text
          selectable
          adjustsFontSizeToFit
          numberOfLines={1}
          maxFontSizeMultiplier={1.2}
          style={styles.code}
        >
          {code}
        </Text>
        <Text style={styles.heroText}>
          Compártelo. Cuando tu invitado complete su primer viaje exitoso, ganas automáticamente un
          viaje gratis completo.
        </Text>
        <Button
          icon="share-social"
          label="Compartir invitación"
          onPress={() => void shareInvite(code)}
        />
      </View>
      <View style={styles.line}>
        <Stat icon="ticket-outline" value={availableFreeRides} label="Disponibles" />
        <Stat icon="gift-outline" value={earnedFreeRides} label="Ganados" />
        <Stat icon="checkmark-done-outline" value={redeemedFreeRides} label="Usados" />
      </View>
      <InlineNotice
        icon="sparkles-outline"
        tone="success"
        title="El beneficio se aplica solo"
        text="Si tienes un viaje gratis disponible, Kelto lo reservará automáticamente cuando crees tu próximo viaje. Solo se consume si ese viaje termina exitosamente."
      />
      <Text style={styles.note}>
        Solo cuenta el primer viaje que tu invitado pague con Saldo o Pago Móvil. El tuyo es gratis
        al pagar con Saldo.
      </Text>
      <View style={styles.head}>
        <View style={styles.fill}>
          <Text style={styles.muted}>AFILIADOS</Text>
          <Text accessibilityRole="header" style={styles.title}>
            Tus invitados
          </Text>
        </View>
        <Text style={styles.count}>{invites.length}</Text>
      </View>
      {invites.length > 0 ? (
        <Card style={styles.rows}>
          {invites.map((invite) => (
            <Invite key={invite.id} {...invite} />
          ))}
        </Card>
      ) : (
        <ProfileEmpty
          icon="people-outline"
          title="Aún no tienes invitados"
          text="Comparte tu código con amigos. No ganas por registro: el beneficio se libera cuando completan su primer viaje."
        />
      )}
    </View>
  );
}

function Stat({ icon, value, label }: { icon: IconName; value: number; label: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Card accessible style={[styles.stat, useWordRoom(84)]}>
      <Icon name={icon} size={19} color={colors.tealDark} />
      <Text style={styles.value}>{value}</Text>
      <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.note}>
        {label}
      </Text>
    </Card>
  );
}

function Invite({ name, status, qualifiedAt, registeredAt }: Summary['invites'][number]) {
  const { styles, colors } = useThemed(sheet);
  const room = useWordRoom(90);
  const isQualified = status === 'QUALIFIED';
  const ink = isQualified ? colors.green : colors.warning;
  return (
    <View accessible style={styles.invite}>
      <View style={[styles.tile, isQualified && styles.qualified]}>
        <Text style={[styles.letter, isQualified && { color: ink }]}>
          {Array.from(name ?? '')[0]?.toUpperCase()}
        </Text>
      </View>
      <View style={[styles.fill, room]}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        <Text style={styles.note}>{localDate(qualifiedAt || registeredAt)}</Text>
      </View>
      <View style={styles.status}>
        <Icon name={isQualified ? 'checkmark-circle' : 'time-outline'} size={16} color={ink} />
        <Text style={[styles.statusText, { color: ink }]}>
          {isQualified ? 'Viaje completado' : 'Esperando viaje'}
        </Text>
      </View>
    </View>
  );
}

/** Shares the invitation. A failure isn't reported. */
const shareInvite = (code: string) =>
  shareText(
    {
      title: 'Invitación Kelto',
      message: `Te invito a Kelto. Regístrate con mi código ${code}. Cuando completes tu primer viaje exitoso, yo gano 1 viaje gratis.`,
    },
    'Invitación copiada',
    'Pégala donde quieras compartirla.',
  ).catch(() => undefined);

const sheet = createThemedStyleSheet((c) => ({
  page: { gap: 12 },
  fill: { flex: 1, minWidth: 0 },
  hero: { gap: 10, padding: 18, borderRadius: radius.xl, backgroundColor: c.brandNavy },
  gift: {
    width: 46,
    height: 46,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  eyebrow: { ...texts.eyebrow, color: c.lime },
  code: { fontFamily: fonts.black, fontSize: 32, letterSpacing: 5, color: c.white },
  heroText: { ...texts.body, lineHeight: 19, color: '#C4D3E6' },
  line: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  stat: { flex: 1, minWidth: 0, gap: 3, padding: 12 },
  value: { ...texts.title, color: c.text },
  note: { ...texts.note, color: c.muted },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, marginTop: 8 },
  muted: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.section, color: c.text },
  count: { ...texts.section, color: c.tealDark },
  rows: { gap: 14 },
  invite: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  tile: {
    width: 40,
    height: 40,
    marginRight: 3,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.surfaceAlt,
  },
  qualified: { backgroundColor: c.successSoft },
  letter: { ...texts.section, color: c.muted },
  name: { ...texts.strong, color: c.text },
  status: { flexDirection: 'row', alignItems: 'center', gap: 6, marginLeft: 'auto' },
  statusText: { ...texts.label, fontSize: 12 },
}));
