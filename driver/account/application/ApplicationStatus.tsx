import { RefreshControl, ScrollView, Text, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { usePull } from '@/driver/kit/usePull';

import { ActivationProgress } from './ActivationProgress';
import { StatusCard } from './StatusCard';
import { greetingFor, pictureHeight } from './statusRules';
import { useApplicationStatus } from './useApplicationStatus';

/** The largest font scale in the header and the dock, so that they leave room for the page. */
const LARGEST = 1.2;

/** Where users who may not drive yet follow their application. */
export function ApplicationStatus() {
  const { styles, colors } = useThemed(sheet);
  const window = useWindowDimensions();
  const application = useApplicationStatus();
  const { answer, status, isLoading, isRefreshing, error, next, busy } = application;
  const pull = usePull(isRefreshing, application.refresh);
  const { reviewComment, changesRequested } = answer?.application ?? {};
  const corrections =
    status === 'CHANGES_REQUIRED' && Array.isArray(changesRequested) ? changesRequested : [];

  return (
    <SafeAreaView style={styles.page}>
      <ScrollView
        // Make the page focusable, so that it can be scrolled with the keyboard alone.
        tabIndex={0}
        refreshControl={<RefreshControl {...pull} tintColor={colors.navy} />}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={styles.content}
      >
        <View style={styles.header}>
          <View style={styles.mark}>
            <KeltoBrandMark size={28} />
          </View>
          <View style={styles.fill}>
            <Text maxFontSizeMultiplier={LARGEST} style={styles.brand}>
              KELTO
            </Text>
            <Text maxFontSizeMultiplier={LARGEST} style={styles.eyebrow}>
              MODO CONDUCTOR
            </Text>
          </View>
          <View style={styles.tag}>
            <Icon name="shield-checkmark-outline" size={15} color={colors.tealDark} />
            <Text maxFontSizeMultiplier={LARGEST} style={styles.tagText}>
              Cuenta Kelto
            </Text>
          </View>
        </View>
        <View>
          <Text
            accessibilityRole="header"
            numberOfLines={1}
            maxFontSizeMultiplier={LARGEST}
            style={styles.greeting}
          >
            {greetingFor(application.name)}
          </Text>
          <Text style={styles.muted}>Tu solicitud de conductor en Kelto</Text>
        </View>

        <StatusCard status={isLoading ? null : status} pictureHeight={pictureHeight(window)} />
        {!isLoading && <ActivationProgress status={status} />}

        {!!reviewComment && (
          <Card style={styles.card}>
            <Text style={styles.title}>Mensaje del equipo Kelto</Text>
            <Text style={styles.text}>{reviewComment}</Text>
          </Card>
        )}
        {corrections.length > 0 && (
          <Card style={styles.card}>
            <Text style={styles.title}>Datos por corregir</Text>
            {corrections.map((item, index) => (
              <View key={`${index} ${item}`} style={styles.line}>
                <Icon name="alert-circle-outline" size={19} color={colors.warning} />
                <Text style={styles.text}>{item}</Text>
              </View>
            ))}
          </Card>
        )}
      </ScrollView>

      <View style={styles.dock}>
        <View style={styles.column}>
          {/* Show the error here, where it's visible even on the smallest screen. */}
          {!!error && (
            <View {...ANNOUNCED_ERROR} style={styles.line}>
              <Icon name="alert-circle" size={19} color={colors.danger} />
              <Text maxFontSizeMultiplier={1.4} style={[styles.text, styles.danger]}>
                {error}
              </Text>
            </View>
          )}
          {next && (
            <Button
              large
              label={next.label}
              icon="arrow-forward"
              iconSide="after"
              maxFontSizeMultiplier={LARGEST}
              loading={busy}
              onPress={application.goOn}
            />
          )}
          <View style={styles.row}>
            <Button
              kind="quiet"
              icon="refresh"
              label="Actualizar"
              maxFontSizeMultiplier={LARGEST}
              waiting={isRefreshing}
              disabled={isLoading || isRefreshing}
              onPress={application.refresh}
              style={styles.half}
            />
            <Button
              kind="quiet"
              icon="swap-horizontal"
              label="Modo pasajero"
              maxFontSizeMultiplier={LARGEST}
              onPress={application.changeMode}
              style={styles.half}
            />
          </View>
          <Press disabled={busy} onPress={() => void application.leave()} style={styles.leave}>
            <Text style={styles.leaveText}>Cerrar sesión</Text>
          </Press>
        </View>
      </View>
    </SafeAreaView>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.bg },
  fill: { flex: 1, minWidth: 0 },
  content: {
    flexGrow: 1,
    gap: 14,
    width: '100%',
    maxWidth: 540,
    alignSelf: 'center',
    padding: 16,
  },
  header: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  mark: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: c.brandLime,
  },
  brand: { fontFamily: fonts.black, fontSize: 17, color: c.text },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  tag: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 10,
    paddingVertical: 7,
    borderRadius: 99,
  },
  tagText: { ...texts.label, fontSize: 12, color: c.text },
  greeting: { fontFamily: fonts.black, fontSize: 24, color: c.text },
  muted: { ...texts.body, fontSize: 14, color: c.muted },
  card: { gap: 9 },
  title: { ...texts.section, color: c.text },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
  text: { ...texts.body, flexShrink: 1, fontSize: 14, lineHeight: 20, color: c.text },
  danger: { color: c.danger },
  dock: {
    paddingHorizontal: 16,
    paddingTop: 12,
    borderTopWidth: 1,
    borderTopColor: c.line,
    backgroundColor: c.surface,
  },
  column: { gap: 8, width: '100%', maxWidth: 508, alignSelf: 'center' },
  row: { flexDirection: 'row', gap: 8 },
  half: { flex: 1, paddingHorizontal: 8 },
  leave: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  leaveText: { ...texts.label, color: c.muted },
}));
