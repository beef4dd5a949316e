import { Text, View } from 'react-native';

import { createSideStyleSheet, useSideThemed } from '@/core/theme/side';
import type { ThemeMode } from '@/core/theme/themeMode';
import { useAction } from '@/core/tools/useAction';

import { ANNOUNCED_NEWS } from './announced';
import { Card } from './Card';
import { Icon, type IconName } from './Icon';
import { Press } from './Press';
import { texts } from './texts';

const MODES: { mode: ThemeMode; label: string; icon: IconName }[] = [
  { mode: 'light', label: 'Claro', icon: 'sunny-outline' },
  { mode: 'dark', label: 'Oscuro', icon: 'moon-outline' },
];

interface Props {
  mode: ThemeMode;
  /** Rejects if the choice can't be stored. */
  setMode: (mode: ThemeMode) => Promise<void>;
}

/** Light or dark, for both modes of the app. */
export function ThemeChoice({ mode: current, setMode }: Props) {
  const { styles, colors } = useSideThemed(sheet);
  const { busy, error, run } = useAction();

  const choose = (mode: ThemeMode) =>
    // After a failure, a tap on the current mode tries to store it again.
    (mode !== current || error) &&
    run(() =>
      setMode(mode).catch(() => {
        throw new Error('No se pudo guardar tu preferencia. Intenta de nuevo.');
      }),
    );

  return (
    <Card style={styles.card}>
      <View style={styles.words}>
        <Text accessibilityRole="header" style={styles.title}>
          Preferencias
        </Text>
        <Text style={styles.caption}>Apariencia</Text>
      </View>
      <View style={styles.modes}>
        {MODES.map(({ mode, label, icon }) => {
          const isCurrent = mode === current;
          const ink = isCurrent ? colors.onLime : colors.text;
          return (
            <Press
              key={mode}
              accessibilityLabel={`Modo ${label.toLowerCase()}`}
              aria-selected={isCurrent}
              disabled={busy}
              pressedOpacity={0.72}
              onPress={() => choose(mode)}
              style={[styles.mode, isCurrent && styles.current]}
            >
              <Icon name={icon} size={17} color={isCurrent ? ink : colors.muted} />
              <Text maxFontSizeMultiplier={1.5} style={[styles.label, { color: ink }]}>
                {label}
              </Text>
              {isCurrent && <Icon name="checkmark" size={16} color={ink} />}
            </Press>
          );
        })}
      </View>
      {!!error && (
        <Text {...ANNOUNCED_NEWS} style={styles.error}>
          {error}
        </Text>
      )}
    </Card>
  );
}

const sheet = createSideStyleSheet((c) => ({
  card: { gap: 11 },
  words: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: 10,
  },
  title: { ...texts.section, color: c.text },
  caption: { ...texts.note, color: c.muted },
  modes: { flexDirection: 'row', gap: 8 },
  mode: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    minHeight: 46,
    borderRadius: 13,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  current: { borderColor: c.lime, backgroundColor: c.lime },
  label: texts.strong,
  error: { ...texts.label, color: c.danger },
}));
