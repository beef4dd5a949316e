/*
 * Lays out short texts such as amounts in a row of equally wide cells, with a line between
 * neighbours. A cell stacks an optional heading, the value and a label, and leaves out the heading
 * or the label when it is empty. The values arrive ready formatted, and nothing is kept between
 * renders. On a navy background the same layout is used, and just the colours of the line, the
 * value and the label change.
 */
import { Text, View, type ViewProps } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { texts } from '@/core/ui/texts';

/**
 * `eyebrow` and `label` together form the React key of the cell, so no two figures of a row may
 * share both. Two figures without an eyebrow and with the label "Hoy" would both get the key
 * "undefined Hoy".
 */
export interface Figure {
  /**
   * Shown on one line, which may shrink to 0.7 of its size before it is cut: from 16 down to 11.2.
   */
  value: string;
  /**
   * May be empty, and then takes no space. Longer labels wrap to a second line and are cut after
   * it.
   */
  label: string;
  /** Above the value, in capitals. */
  eyebrow?: string;
  /** Colour of the value. */
  tone?: string;
}

interface Props extends ViewProps {
  figures: Figure[];
  /** For figures on the brand's navy, which is the same in both themes. */
  onNavy?: boolean;
}

/** Figures side by side, separated by lines. */
export function Figures({ figures, onNavy = false, style, ...view }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <View {...view} style={[styles.row, style]}>
      {figures.map(({ eyebrow, value, label, tone }, index) => (
        <View
          key={`${eyebrow} ${label}`}
          accessible
          style={[styles.cell, index > 0 && styles.parted, index > 0 && onNavy && styles.navyLine]}
        >
          {!!eyebrow && (
            <Text
              numberOfLines={1}
              adjustsFontSizeToFit
              maxFontSizeMultiplier={1.2}
              style={styles.eyebrow}
            >
              {eyebrow}
            </Text>
          )}
          <Text
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.7}
            maxFontSizeMultiplier={1.3}
            style={[styles.value, onNavy && styles.navyValue, !!tone && { color: tone }]}
          >
            {value}
          </Text>
          {!!label && (
            <Text
              numberOfLines={2}
              maxFontSizeMultiplier={1.2}
              style={[styles.label, onNavy && styles.navyLabel]}
            >
              {label}
            </Text>
          )}
        </View>
      ))}
    </View>
  );
}

/**
 * `navyLine` sets no width, so it works only on top of `parted`, which draws the line. `minWidth:
 * 0` lets a cell be narrower than its text, so that a long value shrinks instead of pushing the
 * other cells aside.
 */
const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'stretch' },
  cell: { flex: 1, minWidth: 0, gap: 2, paddingHorizontal: 6, alignItems: 'center' },
  parted: { borderLeftWidth: 1, borderLeftColor: c.line },
  navyLine: { borderLeftColor: 'rgba(255,255,255,.18)', __keltoFixedColors: true },
  eyebrow: { ...texts.eyebrow, letterSpacing: 0.4, color: c.muted, textAlign: 'center' },
  value: { fontFamily: fonts.black, fontSize: 16, color: c.text, textAlign: 'center' },
  navyValue: { color: c.white },
  label: { ...texts.note, fontSize: 11, color: c.muted, textAlign: 'center' },
  navyLabel: { color: '#BFD0E4', __keltoFixedColors: true },
}));
