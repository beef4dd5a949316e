import { createThemedStyleSheet } from '@/core/theme/driverTheme';
import { texts } from '@/core/ui/texts';

/**
 * The cards appear over the driver's map, where larger text would push the buttons out of sight.
 */
export const READ_AT_WHEEL = { maxFontSizeMultiplier: 1.2 } as const;

export const cardSheet = createThemedStyleSheet((c) => ({
  card: { gap: 6, padding: 14 },
  title: { ...texts.strong, color: c.text },
  detail: { ...texts.label, lineHeight: 18, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 4 },
  button: { flexGrow: 1, flexBasis: 96, paddingHorizontal: 10 },
  error: { ...texts.label, color: c.danger },
}));
