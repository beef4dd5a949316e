import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { Requirement } from '@/driver/home/dashboard/Requirement';
import type { ConnectProps } from '@/driver/home/ways';
import { loadLists } from '@/driver/home/work/homeAnswers';
import type { Work } from '@/driver/home/work/useWork';

import { showBrowserBlocker } from './browserBlocker';

/** Leads to the operation screen, and says what is missing before the workday can start there. */
export function ConnectButton({ work, home, onOperate }: ConnectProps) {
  const { styles, colors } = useThemed(sheet);
  const { online, active, accountError, zonesError } = work;
  const isDisabled = !mayOpen(work);
  const mayAsk = !active && accountError === '';
  const isOff = isDisabled && !online;
  return (
    <>
      <Press
        disabled={isDisabled && !mayAsk}
        disabledOpacity={1}
        onPress={isDisabled ? () => void showBrowserBlocker(work, home, onOperate) : onOperate}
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
          {labelOf(work)}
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
      <Requirement work={work} onShow={home.show} />
    </>
  );
}

type Known = Pick<
  Work,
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

function mayOpen(work: Known): boolean {
  // A running workday continues there, even if the account couldn't be loaded again.
  if (work.active) return true;
  if (work.accountError || !work.driver) return false;
  const { approved, photo, trayecto, direction, zonesError, areListsLoading } = work;
  return Boolean(approved && photo && trayecto && direction && !zonesError && !areListsLoading);
}

function labelOf({ online, paused }: Pick<Work, 'online' | 'paused'>): string {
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
