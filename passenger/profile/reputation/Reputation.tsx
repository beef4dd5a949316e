import { Text, View } from 'react-native';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { ServiceIcon } from '@/core/ui/ServiceIcon';
import { texts } from '@/core/ui/texts';
import type { ClientReputation } from '@/domain/passengers';
import { InlineNotice, SectionHeader } from '@/passenger/kit/pageKit';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { AnswerPage } from '../kit/AnswerPage';

export const useReputation = () =>
  useScreenQuery({
    queryKey: passengerKeys.reputation,
    queryFn: () => read<ClientReputation>('/client/reputation'),
  });

export const ReputationScreen = () => (
  <AnswerPage
    query={useReputation()}
    title="Mi reputación"
    subtitle="Tu historial como pasajero"
    waiting="Calculando tu reputación…"
  >
    {(reputation) => <Page {...reputation} />}
  </AnswerPage>
);

const HOW_IT_WORKS: { icon: IconName; title: string; text: string }[] = [
  {
    icon: 'star-outline',
    title: 'El conductor también te califica',
    text: 'Después de un viaje, el conductor puede dejarte de 1 a 5 estrellas y un comentario.',
  },
  {
    icon: 'car-sport-outline',
    title: 'Completar viajes suma',
    text: 'Los viajes finalizados construyen tu historial positivo.',
  },
  {
    icon: 'close-circle-outline',
    title: 'Cancelar pesa poco',
    text: 'Una cancelación afecta menos que reservar y no presentarte.',
  },
  {
    icon: 'person-remove-outline',
    title: 'No presentarte pesa más',
    text: 'Las ausencias reducen la confiabilidad porque bloquean un puesto.',
  },
];

function Page(reputation: ClientReputation) {
  const { styles, colors } = useThemed(sheet);
  const { score, label, isNew, reliabilityPct, ratingAverage, ratingCount, badges } = reputation;
  const room = useWordRoom(120);
  return (
    <>
      <View style={styles.hero}>
        <View style={styles.ring}>
          <Icon name="star" size={17} color={STAR} />
          <Text maxFontSizeMultiplier={1.2} style={styles.score}>
            {score.toFixed(1)}
          </Text>
          <Text maxFontSizeMultiplier={1.2} style={styles.of}>
            de 5
          </Text>
        </View>
        <View style={[styles.fill, room]}>
          <Text style={styles.eyebrow}>REPUTACIÓN DE PASAJERO</Text>
          <Text style={styles.level}>{label}</Text>
          <Text style={styles.heroText}>
            {isNew
              ? 'Tu reputación crecerá a medida que completes viajes.'
              : `${reliabilityPct}% de confiabilidad en tus viajes registrados.`}
          </Text>
        </View>
      </View>
      <View style={styles.metrics}>
        <Metric
          icon="checkmark-circle-outline"
          value={reputation.completedTrips}
          label="Completados"
          tone="green"
        />
        <Metric
          icon="close-circle-outline"
          value={reputation.cancellations}
          label="Cancelados"
          tone="muted"
        />
        <Metric
          icon="star-outline"
          value={ratingAverage ? ratingAverage.toFixed(1) : '—'}
          label={`${ratingCount ?? 0} calificaciones`}
          tone="green"
        />
      </View>
      <SectionHeader title="Insignias" />
      {badges?.length ? (
        <View style={styles.badges}>
          {badges.map((badge) => (
            <Card key={badge.key} accessible style={styles.badge}>
              <ServiceIcon name={badge.icon} size={22} color={colors.tealDark} />
              <Text style={styles.badgeLabel}>{badge.label}</Text>
            </Card>
          ))}
        </View>
      ) : (
        <InlineNotice
          icon="ribbon-outline"
          text="Completa tus primeros viajes para desbloquear insignias."
        />
      )}
      <SectionHeader title="Cómo funciona" />
      <Card style={styles.rules}>
        {HOW_IT_WORKS.map(({ icon, title, text }) => (
          <View key={title} style={styles.rule}>
            <Icon name={icon} size={20} color={colors.tealDark} />
            <View style={styles.fill}>
              <Text style={styles.ruleTitle}>{title}</Text>
              <Text style={styles.note}>{text}</Text>
            </View>
          </View>
        ))}
      </Card>
      {!!reputation.explanation && (
        <View style={styles.last}>
          <InlineNotice text={reputation.explanation} />
        </View>
      )}
    </>
  );
}

interface MetricProps {
  icon: IconName;
  value: number | string;
  label: string;
  tone: 'green' | 'muted';
}

function Metric({ icon, value, label, tone }: MetricProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Card accessible style={[styles.metric, useWordRoom(84)]}>
      <Icon name={icon} size={19} color={colors[tone]} />
      <Text style={styles.value}>{value}</Text>
      <Text numberOfLines={2} maxFontSizeMultiplier={1.2} style={styles.small}>
        {label}
      </Text>
    </Card>
  );
}

const STAR = '#F5B301';

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1, minWidth: 0, gap: 3 },
  hero: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 16,
    padding: 18,
    borderRadius: radius.xl,
    backgroundColor: c.brandNavy,
  },
  ring: {
    width: 96,
    height: 96,
    borderRadius: 48,
    borderWidth: 5,
    borderColor: c.lime,
    alignItems: 'center',
    justifyContent: 'center',
  },
  score: { fontFamily: fonts.black, fontSize: 24, lineHeight: 28, color: c.white },
  of: { ...texts.note, fontSize: 11, color: '#C4D3E6' },
  eyebrow: { ...texts.eyebrow, color: c.lime },
  level: { ...texts.title, color: c.white },
  heroText: { ...texts.note, lineHeight: 17, color: '#C4D3E6' },
  metrics: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 12 },
  metric: { flex: 1, minWidth: 0, gap: 3, padding: 11 },
  value: { ...texts.title, color: c.text },
  small: { ...texts.note, fontSize: 11, color: c.muted },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  badges: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  badge: {
    flexBasis: '47%',
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
  },
  badgeLabel: { ...texts.label, flex: 1, color: c.text },
  rules: { gap: 14 },
  rule: { flexDirection: 'row', gap: 11 },
  ruleTitle: { ...texts.strong, color: c.text },
  last: { marginTop: 12 },
}));
