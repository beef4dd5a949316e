import { useRef } from 'react';
import { KeyboardAvoidingView, RefreshControl, ScrollView, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { KeltoBackground } from '@/core/ui/KeltoBackground';
import { Press } from '@/core/ui/Press';
import { ServiceIcon } from '@/core/ui/ServiceIcon';
import { texts } from '@/core/ui/texts';
import { NothingYet } from '@/driver/kit/NothingYet';
import { PageHeader } from '@/driver/kit/PageHeader';
import { usePull } from '@/driver/kit/usePull';

import { useDriverResponsive } from '../useDriverResponsive';
import { Level } from './Level';
import { PendingRatings, RatingForm } from './PassengerRatings';
import { Progress } from './Progress';
import { hasPickupReports, type KnownReputation, plainText, standingOf } from './standing';
import { TierTable } from './TierTable';
import { useReputation } from './useReputation';
import { Waiting } from './Waiting';

/** The driver's level, the requirements of the next one, and the passengers still to rate. */
export function ReputationScreen() {
  const { styles, colors } = useThemed(sheet);
  const { top, bottom } = useSafeAreaInsets();
  const { isTabletLandscape } = useDriverResponsive();
  const state = useReputation();
  const { reputation, isLoading, isRefreshing, error, refresh } = state;
  const pull = usePull(isRefreshing, refresh);
  const page = useRef<ScrollView>(null);
  return (
    <View style={styles.page}>
      <KeltoBackground />
      <KeyboardAvoidingView behavior="padding" style={styles.fill}>
        <PageHeader
          eyebrow="TU PERFIL DE CONDUCTOR"
          title="Mi reputación"
          style={[styles.header, { paddingTop: Math.max(top, 8) + 6 }]}
        >
          <Icon name="shield-checkmark" size={26} color={colors.tealDark} />
        </PageHeader>
        <ScrollView
          ref={page}
          // Make the page focusable, so that it can be scrolled with the keyboard alone.
          tabIndex={0}
          refreshControl={<RefreshControl {...pull} tintColor={colors.navy} />}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
          contentContainerStyle={[styles.content, isTabletLandscape && styles.wide]}
        >
          {reputation ? (
            <Sections
              {...state}
              reputation={reputation}
              onForm={(y) => page.current?.scrollTo({ y: y - GAP })}
            />
          ) : isLoading ? (
            <Waiting />
          ) : (
            <Card style={styles.unknown}>
              <NothingYet
                icon="cloud-offline-outline"
                title="No pudimos cargar tu reputación"
                text={error || 'Intenta nuevamente para consultar tus datos.'}
              />
              <Button label="Reintentar" onPress={refresh} />
            </Card>
          )}
        </ScrollView>
      </KeyboardAvoidingView>
      <View style={[styles.foot, { height: Math.max(bottom, 24) }]} />
    </View>
  );
}

interface Props extends ReturnType<typeof useReputation> {
  reputation: KnownReputation;
  /** Gets the distance from the top of the page to the rating form. */
  onForm: (y: number) => void;
}

function Sections({
  onForm,
  reputation,
  error,
  pending,
  hasPendingFailed,
  refresh,
  rating,
}: Props) {
  const { styles } = useThemed(sheet);
  const standing = standingOf(reputation);
  const { badges } = reputation;
  return (
    <>
      {!!error && (
        <Notice
          icon="alert-circle-outline"
          text="No se pudieron actualizar los datos. Se muestra la última información disponible."
        />
      )}
      <Level reputation={reputation} standing={standing} />
      {hasPickupReports(reputation) && (
        <Card style={styles.reports}>
          <Text style={styles.strong}>
            {`Reportes pendientes: ${plainText(reputation.pickupReports)}`}
          </Text>
          <Text style={styles.note}>
            {`Recogidas incumplidas confirmadas: ${plainText(reputation.pickupConfirmed)}. Los reportes pendientes no equivalen a faltas. Estos indicadores no modifican automáticamente tu comisión.`}
          </Text>
        </Card>
      )}
      <Title text="Tu progreso" />
      <Progress reputation={reputation} standing={standing} />
      {standing.tiers.length > 0 && <TierTable standing={standing} />}
      {pending.length > 0 && (
        <>
          <Title text="Calificaciones pendientes" />
          <PendingRatings pending={pending} onSelect={rating.select} />
        </>
      )}
      {hasPendingFailed && (
        <Press onPress={refresh}>
          <Notice
            icon="information-circle-outline"
            text="No se pudieron consultar las valoraciones pendientes. Toca para reintentar."
          />
        </Press>
      )}
      {rating.passenger && (
        <RatingForm
          key={rating.passenger.id}
          {...rating}
          passenger={rating.passenger}
          onAppear={onForm}
        />
      )}
      <Title text="Logros" />
      <Card style={styles.badges}>
        {badges?.length ? (
          badges.map(({ key, icon, label }) => <Badge key={key} icon={icon} label={label} />)
        ) : (
          <NothingYet icon="ribbon-outline" text="Tus primeros logros llegarán con tus viajes" />
        )}
      </Card>
    </>
  );
}

function Title({ text }: { text: string }) {
  const { styles } = useThemed(sheet);
  return (
    <Text accessibilityRole="header" style={styles.title}>
      {text}
    </Text>
  );
}

function Notice({ icon, text }: { icon: IconName; text: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View {...ANNOUNCED_NEWS} style={styles.notice}>
      <Icon name={icon} size={20} color={colors.warning} />
      <Text style={styles.noticeText}>{text}</Text>
    </View>
  );
}

function Badge({ icon, label }: { icon: string; label: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View accessible style={styles.badge}>
      <ServiceIcon name={icon} size={22} color={colors.tealDark} />
      <Text style={[styles.strong, styles.fill]}>{label}</Text>
      <Icon name="checkmark-circle" size={19} color={colors.green} />
    </View>
  );
}

const GAP = 12;

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.bg },
  fill: { flex: 1, minWidth: 0 },
  header: { borderBottomWidth: 1, borderBottomColor: c.line, backgroundColor: c.surface },
  content: { gap: GAP, width: '100%', maxWidth: 720, alignSelf: 'center', padding: 13 },
  wide: { maxWidth: 980, paddingHorizontal: 24 },
  foot: { backgroundColor: c.bg },
  unknown: { gap: 10, minHeight: 220, justifyContent: 'center' },
  title: { ...texts.section, marginTop: 6, color: c.text },
  strong: { ...texts.strong, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  reports: { gap: 6 },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    padding: 12,
    borderRadius: 14,
    backgroundColor: c.warningSoft,
  },
  noticeText: { ...texts.label, flex: 1, lineHeight: 18, color: c.text },
  badges: { gap: 13 },
  badge: { flexDirection: 'row', alignItems: 'center', gap: 11 },
}));
