import { Text, useWindowDimensions, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { ProfileEmpty } from '@/core/ui/ProfileEmpty';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import { useLargeLetters } from '@/core/ui/useLargeLetters';
import { Chip } from '@/passenger/kit/Chips';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';
import { NoticeDialog } from '@/passenger/kit/dialogs/NoticeDialog';
import { KeltoScreenLoader } from '@/passenger/kit/loaders/KeltoScreenLoader';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { HorizontalPills } from '@/passenger/kit/pageKit';
import { RowList } from '@/passenger/kit/RowList';
import { Screen } from '@/passenger/kit/Screen';
import { TextLink } from '@/passenger/kit/TextLink';

import { FailedPage } from '../kit/FailedPage';
import { NotificationRow } from './NotificationRow';
import { matchesFilter, NOTIFICATION_FILTERS, type NotificationFilter } from './notificationRules';
import { NotificationSummary } from './NotificationSummary';
import { useNotifications } from './useNotifications';

/**
 * On a screen that is less tall than this, the summary scrolls with the list. Otherwise, it would
 * leave the list only half the height.
 */
const LOW_SCREEN = 700;

export function Notifications() {
  const { styles, colors } = useThemed(sheet);
  const isLow = useWindowDimensions().height < LOW_SCREEN;
  const scrollsAsWhole = useLargeLetters() || isLow;
  const page = useNotifications();
  const { query, rows, visible, unreadOnly } = page;

  if (isWaiting(query)) {
    return (
      <KeltoScreenLoader
        eyebrow="ALERTAS"
        title="Centro de alertas"
        subtitle="Buscando tus novedades"
        icon="notifications-outline"
        variant="list"
      />
    );
  }
  if (query.data === undefined) return <FailedPage error={query.error} refetch={query.refetch} />;

  const readCount = rows.length - query.unreadCount;
  const summary = (
    <NotificationSummary
      unread={query.unreadCount}
      read={readCount}
      support={rows.filter((row) => matchesFilter(row, 'SUPPORT')).length}
      onReadAll={page.readAll}
    />
  );
  const count = `${visible.length} ${visible.length === 1 ? 'resultado' : 'resultados'}`;
  return (
    <Screen scroll={false} fill flushBottom>
      <OfflineBar />
      <ProfilePageHeader title="Centro de alertas" subtitle="Avisos, viajes, saldo y soporte" />
      {!scrollsAsWhole && summary}
      <View style={styles.list}>
        <RowList
          query={query}
          rows={visible}
          renderRow={(row) => (
            <NotificationRow row={row} onOpen={page.open} onRemove={page.remove} />
          )}
          header={
            <View style={styles.controls}>
              {scrollsAsWhole && summary}
              <View style={styles.line}>
                <Chip
                  isSwitch
                  label="Solo no leídas"
                  isChosen={unreadOnly}
                  picture={(ink) => <Icon name="mail-unread-outline" size={16} color={ink} />}
                  onPress={page.toggleUnreadOnly}
                />
                {readCount > 0 && (
                  <TextLink
                    kind="button"
                    icon="trash-outline"
                    label="Limpiar leídas"
                    color={colors.danger}
                    onPress={() => confirmClear(readCount, page.clearRead)}
                  />
                )}
              </View>
              <HorizontalPills
                items={NOTIFICATION_FILTERS.map(({ key, label, icon }) => ({
                  key,
                  label,
                  icon,
                  count: rows.filter((row) => matchesFilter(row, key)).length,
                }))}
                value={page.filter}
                onChange={(key) => page.setFilter(key as NotificationFilter)}
              />
              <View>
                <Text accessibilityRole="header" style={styles.heading}>
                  {unreadOnly ? 'Pendientes' : 'Tus alertas'}
                </Text>
                <Text style={styles.count}>{count} en esta vista</Text>
              </View>
            </View>
          }
          empty={
            <ProfileEmpty
              icon="notifications-off-outline"
              title={
                unreadOnly ? 'No tienes alertas pendientes' : 'No hay alertas en esta categoría'
              }
              text="Cuando ocurra algo importante aparecerá aquí y también recibirás una notificación en el teléfono."
            />
          }
        />
        {/* After a removal, the next alert moves under the finger. Ignore a second tap there. */}
        <FirstMoment of={rows.length} />
      </View>
      {page.notice && (
        <NoticeDialog
          picture={<Icon name="megaphone-outline" size={21} color={colors.tealDark} />}
          label="Comunicado de KELTO"
          closeLabel="Cerrar comunicado"
          title={page.notice.title || 'Aviso del servicio'}
          text={page.notice.message || page.notice.body}
          onClose={page.closeNotice}
        />
      )}
    </Screen>
  );
}

const confirmClear = (readCount: number, clear: () => void) =>
  KeltoAlert.alert('Limpiar alertas leídas', `Se eliminarán ${readCount} alertas ya revisadas.`, [
    { text: 'Cancelar', style: 'cancel' },
    { text: 'Limpiar', style: 'destructive', onPress: clear },
  ]);

const sheet = createThemedStyleSheet((c) => ({
  list: { flex: 1 },
  controls: { gap: 12, paddingTop: 4 },
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
  },
  heading: { ...texts.section, color: c.text },
  count: { ...texts.note, color: c.muted },
}));
