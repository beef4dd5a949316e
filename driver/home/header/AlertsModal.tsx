import { Text, View } from 'react-native';

import type { DriverNotificationEvent } from '@/core/push/driverPush';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Sheet } from '@/core/ui/Sheet';
import { texts } from '@/core/ui/texts';
import { dateText } from '@/driver/kit/formats';

export interface HomeAlert {
  id: string;
  icon: IconName;
  tone: 'info' | 'success' | 'warning' | 'danger';
  title: string;
  body: string;
  /** A date, or a short text such as "Ahora" or "En vivo". */
  time: string;
}

interface Props {
  open: boolean;
  /** The home's own alerts. */
  appAlerts: HomeAlert[];
  /** Newest first. */
  pushAlerts: Pick<DriverNotificationEvent, 'id' | 'title' | 'body' | 'receivedAt'>[];
  operationalNotice: string;
  onClearPush: () => void;
  onClose: () => void;
}

/** The list of alerts that the bell opens. */
export function AlertsModal({ open, appAlerts, pushAlerts, onClearPush, ...props }: Props) {
  const { styles, colors } = useThemed(sheet);
  const received = pushAlerts.map(({ id, title, body, receivedAt }): HomeAlert => ({
    id: `push-${id}`,
    icon: 'notifications',
    tone: 'info',
    title,
    body,
    time: dateText(receivedAt),
  }));
  const alerts = [...received, ...appAlerts];
  return (
    <Sheet open={open} eyebrow="CENTRO DE ALERTAS" title="Notificaciones" onClose={props.onClose}>
      <View style={styles.summary}>
        <Icon name="information-circle-outline" size={19} color={colors.blueText} />
        <Text style={[styles.words, styles.summaryText]}>{props.operationalNotice}</Text>
      </View>
      {alerts.length === 0 && (
        <View style={styles.empty}>
          <Icon name="checkmark-circle" size={40} color={colors.green} />
          <Text style={styles.title}>Todo está al día</Text>
          <Text style={styles.body}>No tienes alertas pendientes.</Text>
        </View>
      )}
      {alerts.map((alert) => (
        <Row key={alert.id} alert={alert} />
      ))}
      {received.length > 0 && (
        <Button
          kind="quiet"
          icon="trash-outline"
          label="Limpiar notificaciones recibidas"
          onPress={onClearPush}
        />
      )}
    </Sheet>
  );
}

function Row({ alert }: { alert: HomeAlert }) {
  const { styles, colors } = useThemed(sheet);
  const { danger, warning, green: success, tealDark: info } = colors;
  const tone = { danger, warning, success, info }[alert.tone] ?? info;
  return (
    <View accessible style={styles.row}>
      <View style={[styles.tile, { backgroundColor: `${tone}18` }]}>
        <Icon name={alert.icon} size={19} color={tone} />
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text style={[styles.title, styles.rowTitle]}>{alert.title}</Text>
          <Text style={styles.time}>{alert.time}</Text>
        </View>
        <Text style={styles.body}>{alert.body}</Text>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  summary: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    padding: 12,
    borderRadius: 14,
    backgroundColor: c.softBlue,
  },
  summaryText: { ...texts.label, color: c.text },
  words: { flex: 1, minWidth: 0 },
  empty: { alignItems: 'center', gap: 5, padding: 26 },
  row: { flexDirection: 'row', gap: 11, paddingVertical: 4 },
  tile: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
  },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 8 },
  // With large text, the time moves below it.
  rowTitle: { flex: 1, minWidth: 130 },
  title: { ...texts.strong, color: c.text },
  time: { ...texts.note, fontSize: 11, color: c.muted },
  body: { ...texts.body, lineHeight: 18, color: c.muted },
}));
