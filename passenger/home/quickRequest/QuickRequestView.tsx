import { useRef, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { MapMiddle } from '@/passenger/maps/useMapCamera';
import type { QuickArrivalMode, QuickSelection } from '@/passenger/ride/quickParams';

import type { Home } from '../useHome';
import { QuickMap } from './QuickMap';
import { QuickPanel } from './QuickPanel';
import { quickState } from './quickState';
import { useQuickRequest } from './useQuickRequest';

/** Asks where the passenger wants to get off, before a seat is requested. */
export function QuickRequestView({ home, selection }: { home: Home; selection: QuickSelection }) {
  const { styles, colors } = useThemed(sheet);
  const [mode, setMode] = useState<QuickArrivalMode>('CORRIDOR');
  const middleRef = useRef<MapMiddle | null>(null);
  const { finish } = useQuickRequest(home);
  const asked = quickState(home, selection);

  async function askForSeat() {
    if (mode === 'CORRIDOR') return finish(mode);
    const { latitude, longitude } = home.camera.shown.current;
    // `shown` is only updated once the map stands still, so ask the map itself.
    const middle = await middleRef.current?.();
    return finish(mode, middle ?? { latitude, longitude });
  }

  return (
    <View style={styles.page}>
      <View style={styles.head}>
        <Press accessibilityLabel="Volver al mapa" onPress={home.leaveQuick} style={styles.back}>
          <Icon name="arrow-back" size={22} color={colors.text} />
        </Press>
        <View style={styles.texts}>
          <Text accessibilityRole="header" maxFontSizeMultiplier={1.3} style={styles.title}>
            Solicitar puestos
          </Text>
          <Text maxFontSizeMultiplier={1.3} style={styles.note}>
            Elige dónde quieres bajarte
          </Text>
        </View>
      </View>
      <QuickMap home={home} asked={asked} hasPin={mode === 'DIRECT'} middleRef={middleRef} />
      <QuickPanel
        selection={selection}
        asked={asked}
        mode={mode}
        onMode={(next) => {
          setMode(next);
          home.setError('');
        }}
        error={home.error}
        isPublicDemo={selection.demo && home.demo?.session.scope === 'PUBLIC'}
        onSearchAddress={() => finish('DIRECT')}
        onAsk={() => void askForSeat()}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1 },
  head: { flexDirection: 'row', alignItems: 'center', minHeight: 56, paddingRight: 14 },
  back: { width: 50, height: 50, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, minWidth: 0 },
  title: { ...texts.section, color: c.text },
  note: { ...texts.note, color: c.muted },
}));
