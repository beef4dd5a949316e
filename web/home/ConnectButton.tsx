import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { Requirement } from '@/driver/home/dashboard/Requirement';
import type { ConnectProps } from '@/driver/home/ways';
import { loadLists } from '@/driver/home/work/homeAnswers';
import type { HomeData } from '@/driver/home/work/useHomeData';

import { showBrowserBlocker } from './browserBlocker';

/** Leads to the operation screen, and says what is missing before the workday can start there. */
export function ConnectButton({ data, home, onOperate }: ConnectProps) {
  const { styles, colors } = useThemed(sheet);
  const { online, active, accountError, zonesError } = data;
  const isDisabled = !mayOpen(data);
  const mayAsk = !active && accountError === '';
  const isOff = isDisabled && !online;
  return (
    <>
      <Press
        disabled={isDisabled && !mayAsk}
        disabledOpacity={1}
        onPress={isDisabled ? () => void showBrowserBlocker(data, home, onOperate) : onOperate}
        style={[styles.bar, online && styles.online, isOff && styles.off]}
      >
        <View style={[styles.knob, isOff && styles.offKnob]}>
          <Icon name="navigate" size={24} color={colors.brandNavy} />
        </View>
        <Text
          numberOfLines={1}
          maxFontSizeMultiplier={1.2}
          style={[styles.label, isOff && styles.offLabel]}
        >
          {labelOf(data)}
        </Text>
        <Icon name="chevron-forward" size={20} color={isOff ? '#071E46' : '#FFFFFF'} />
      </Press>
      {!active && !!zonesError && (
        <Press onPress={() => void loadLists()} style={styles.line}>
          <Icon name="refresh" size={15} color={colors.muted} />
          <Text style={styles.lineText}>{zonesError} · Reintentar</Text>
        </Press>
      )}
      {active && (
        <Text style={styles.hint}>En web, mantén el mapa visible durante la jornada.</Text>
      )}
      <Requirement data={data} onShow={home.show} />
    </>
  );
}

type Known = Pick<
  HomeData,
  | 'driver'
  | 'approved'
  | 'active'
  | 'accountError'
  | 'photo'
  | 'trayecto'
  | 'direction'
  | 'zonesError'
  | 'areListsLoading'
>;

function mayOpen(data: Known): boolean {
  // A running workday continues there, even if the account couldn't be loaded again.
  if (data.active) return true;
  if (data.accountError || !data.driver) return false;
  const { approved, photo, trayecto, direction, zonesError, areListsLoading } = data;
  return Boolean(approved && photo && trayecto && direction && !zonesError && !areListsLoading);
}

function labelOf({ online, paused }: Pick<HomeData, 'online' | 'paused'>): string {
  if (online) return 'Abrir mapa de operación';
  return paused ? 'Abrir mapa para reanudar' : 'Preparar jornada';
}

const sheet = createThemedStyleSheet((c) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    height: 62,
    paddingLeft: 6,
    paddingRight: 16,
    borderRadius: 20,
    backgroundColor: c.brandNavy,
  },
  online: { backgroundColor: c.danger },
  off: { backgroundColor: '#AAB7C6', __keltoFixedColors: true },
  knob: {
    width: 50,
    height: 50,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  offKnob: { backgroundColor: '#D8F58A', __keltoFixedColors: true },
  label: { flex: 1, fontFamily: fonts.black, fontSize: 15, textAlign: 'center', color: c.white },
  offLabel: texts.onLime,
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 40,
  },
  lineText: { flexShrink: 1, ...texts.label, color: c.text },
  hint: { ...texts.note, textAlign: 'center', color: c.muted },
}));
