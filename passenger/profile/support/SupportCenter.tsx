import { useState } from 'react';
import { Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { ProfileEmpty } from '@/core/ui/ProfileEmpty';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import { Choices } from '@/passenger/kit/Choices';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { ModuleHero, SectionHeader } from '@/passenger/kit/pageKit';
import { Screen } from '@/passenger/kit/Screen';
import { StatusChip } from '@/passenger/kit/StatusChip';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { FailedPage } from '../kit/FailedPage';
import { NewTicketSheet } from './NewTicketSheet';
import { TicketRow } from './TicketRow';
import { useSupportCenter } from './useSupportCenter';

export function SupportCenter() {
  const { styles } = useThemed(sheet);
  const { query, failure, current, finished, unread, open, newTicket } = useSupportCenter();
  const [part, setPart] = useState<'current' | 'finished'>('current');
  const rows = part === 'current' ? current : finished;

  if (isWaiting(query) && !failure) {
    return (
      <Screen>
        <LoadingState label="Preparando el centro de soporte…" />
      </Screen>
    );
  }
  if (query.data === undefined) return <FailedPage error={failure} refetch={query.refetch} />;
  return (
    <Screen refreshing={query.isRefetching} onRefresh={() => void query.refetch()}>
      <OfflineBar />
      <ProfilePageHeader
        title="Ayuda y soporte"
        subtitle="Habla directamente con el equipo Kelto"
      />
      <ModuleHero
        icon="headset"
        eyebrow="SOPORTE KELTO"
        title="¿Necesitas ayuda?"
        description="Escríbenos y continúa la conversación desde aquí. Todo queda guardado en tu cuenta."
      >
        <View style={styles.start}>
          <View>
            <StatusChip tone="green" label="EN LÍNEA" />
          </View>
          <Button icon="add" label="Nueva consulta" onPress={newTicket.show} />
        </View>
      </ModuleHero>
      <Card style={styles.summary}>
        <SummaryItem icon="chatbubble-ellipses-outline" value={current.length} label="En curso" />
        <SummaryItem
          icon="mail-unread-outline"
          value={unread}
          label="Nuevos"
          highlight={unread > 0}
        />
        <SummaryItem icon="checkmark-done-outline" value={finished.length} label="Resueltos" />
      </Card>
      <View style={styles.head}>
        <View style={styles.fill}>
          <SectionHeader title="Conversaciones" subtitle="Toca una conversación para continuar" />
        </View>
        <Text style={styles.count}>{rows.length}</Text>
      </View>
      <Choices
        areTabs
        value={part}
        onChange={setPart}
        items={[
          { key: 'current', label: 'En curso', icon: 'time-outline', count: current.length },
          {
            key: 'finished',
            label: 'Resueltos',
            icon: 'checkmark-done-outline',
            count: finished.length,
          },
        ]}
      />
      <View style={styles.list}>
        {rows.length > 0 ? (
          <Card style={styles.rows}>
            {rows.map((ticket, index) => (
              <TicketRow
                key={ticket.id}
                ticket={ticket}
                last={index === rows.length - 1}
                onPress={() => open(ticket.id)}
              />
            ))}
          </Card>
        ) : (
          <ProfileEmpty {...EMPTY[part]} />
        )}
      </View>
      <NewTicketSheet {...newTicket} />
    </Screen>
  );
}

const EMPTY = {
  current: {
    icon: 'chatbubbles-outline',
    title: 'Todo está al día',
    text: 'Cuando necesites ayuda, crea una consulta y conversa con soporte desde Kelto.',
  },
  finished: {
    icon: 'checkmark-done-outline',
    title: 'Aún no tienes casos resueltos',
    text: 'Los casos terminados aparecerán aquí.',
  },
} as const;

interface SummaryProps {
  icon: IconName;
  value: number;
  label: string;
  highlight?: boolean;
}

function SummaryItem({ icon, value, label, highlight = false }: SummaryProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View accessible style={[styles.item, useWordRoom(80)]}>
      <View style={[styles.tile, highlight && styles.highlight]}>
        <Icon name={icon} size={17} color={highlight ? colors.brandNavy : colors.tealDark} />
      </View>
      <View style={styles.shrink}>
        <Text style={styles.value}>{value}</Text>
        <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.label}>
          {label}
        </Text>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1, minWidth: 0 },
  shrink: { flexShrink: 1 },
  start: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 10,
  },
  summary: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 12, padding: 12 },
  item: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8, minWidth: 0 },
  tile: {
    width: 34,
    height: 34,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  highlight: { backgroundColor: c.lime },
  value: { ...texts.section, color: c.text },
  label: { ...texts.note, fontSize: 11, color: c.muted },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  count: {
    ...texts.label,
    minWidth: 30,
    paddingHorizontal: 9,
    paddingVertical: 5,
    borderRadius: radius.pill,
    overflow: 'hidden',
    textAlign: 'center',
    color: c.tealDark,
    backgroundColor: c.sky,
  },
  list: { marginTop: 12 },
  rows: { paddingVertical: 0, paddingHorizontal: 12 },
}));
