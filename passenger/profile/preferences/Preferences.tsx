import { useRef } from 'react';
import { type ScrollView, Switch, Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { webPushSupported } from '@/core/push/webPush';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon, type IconName } from '@/core/ui/Icon';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import { KeltoScreenLoader } from '@/passenger/kit/loaders/KeltoScreenLoader';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { InlineNotice, ModuleHero, SectionHeader } from '@/passenger/kit/pageKit';
import { Screen } from '@/passenger/kit/Screen';

import { FailedPage } from '../kit/FailedPage';
import { notificationStatus } from './preferenceRules';
import { openSettings, usePreferencesPage } from './usePreferencesPage';

export function PreferencesPage() {
  const { styles } = useThemed(sheet);
  const { query, preferences, change, permission, ...page } = usePreferencesPage();
  const { nearby, alerts, quiet } = preferences;
  const scroller = useRef<ScrollView>(null);

  if (isWaiting(query)) {
    return (
      <KeltoScreenLoader
        eyebrow="PREFERENCIAS"
        title="Preferencias"
        subtitle="Preparando tu experiencia"
        icon="options-outline"
        variant="list"
      />
    );
  }
  if (query.isError || query.data === undefined) {
    return <FailedPage error={query.error} refetch={query.refetch} />;
  }
  return (
    <Screen pageRef={scroller}>
      <OfflineBar />
      <ProfilePageHeader title="Alertas y movilidad" subtitle="Personaliza tu experiencia" />
      <ModuleHero
        icon="options"
        eyebrow="PERSONALIZACIÓN"
        title="Kelto a tu manera"
        description="Configura tus alertas y sugerencias cercanas."
      />
      <SectionHeader title="Movilidad" subtitle="Prioridad de ubicación" />
      <Preference
        icon="navigate-outline"
        title="Sugerencias cercanas"
        text="Prioriza recogidas y vehículos próximos."
        value={nearby}
        onChange={(isOn) => change('nearby', isOn)}
      />
      <SectionHeader title="Notificaciones" subtitle="Cómo te avisamos" />
      <View style={styles.group}>
        <Preference
          icon="notifications-outline"
          title="Alertas del servicio"
          text="Viajes, pagos y cambios importantes."
          value={alerts}
          onChange={(isOn) => change('alerts', isOn)}
        />
        <Preference
          icon="moon-outline"
          title="Modo silencioso"
          text="Sin sonido ni vibración."
          value={quiet}
          disabled={!alerts}
          onChange={(isOn) => change('quiet', isOn)}
        />
        {/* In browsers that can show notifications, a strip above the page shows their status
            instead. */}
        {!(alerts && permission === 'unavailable' && webPushSupported()) && (
          <InlineNotice
            {...notificationStatus(preferences, permission)}
            action={alerts && permission === 'denied' ? 'Ajustes' : undefined}
            onAction={openSettings}
          />
        )}
        {!!page.error && (
          <Text {...ANNOUNCED_ERROR} style={styles.error}>
            {page.error}
          </Text>
        )}
        {(page.isChanged || page.busy) && (
          // Scroll to the button. On small phones, it appears below the edge, and nothing is saved
          // without it.
          <View onLayout={() => scroller.current?.scrollToEnd()}>
            <Button
              large
              icon="checkmark-circle"
              label={page.busy ? 'Guardando…' : 'Guardar cambios'}
              waiting={page.busy}
              disabled={page.busy}
              onPress={page.save}
            />
            <FirstMoment />
          </View>
        )}
      </View>
    </Screen>
  );
}

interface PreferenceProps {
  icon: IconName;
  title: string;
  text: string;
  value: boolean;
  disabled?: boolean;
  onChange: (isOn: boolean) => void;
}

function Preference({ icon, title, text, value, disabled = false, onChange }: PreferenceProps) {
  const { styles, colors } = useThemed(sheet);
  const isFilled = value && !disabled;
  return (
    <Card style={[styles.row, disabled && styles.faded]}>
      <View style={[styles.tile, isFilled && styles.filled]}>
        <Icon name={icon} size={20} color={isFilled ? colors.onLime : colors.tealDark} />
      </View>
      <View style={styles.words}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.text}>{text}</Text>
      </View>
      <Switch
        accessibilityLabel={title}
        value={value}
        disabled={disabled}
        onValueChange={onChange}
        trackColor={{ true: colors.green, false: colors.line }}
        thumbColor={colors.white}
      />
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  group: { gap: 10 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 13 },
  faded: { opacity: 0.55 },
  tile: {
    width: 42,
    height: 42,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  filled: { backgroundColor: c.lime },
  words: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, color: c.muted },
  error: { ...texts.label, color: c.danger },
}));
