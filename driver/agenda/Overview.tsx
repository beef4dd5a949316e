/*
 * Draws the summary above the rides: the expected income, an expandable note about payment, and
 * the tabs with their counts. All figures come from the `agenda` it is given, and pressing a tab
 * only calls `agenda.selectTab`; the highlight moves once the agenda comes back with another
 * `tab`. Its only own state is whether the note is open.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { ScheduleTab } from '@/domain/schedule';

import { UNKNOWN } from './agendaRules';
import type { DriverAgenda } from './useDriverAgenda';

/**
 * The tabs are drawn in this order. `name` is what a screen reader says when the visible label is
 * too short to be clear: "Ofertas" is announced as "Reservas disponibles", like the heading of its
 * list. The compiler doesn't notice a tab that is missing here, so a new one must be added by
 * hand.
 */
const TABS: { key: ScheduleTab; label: string; icon: IconName; name?: string }[] = [
  { key: 'TODAY', label: 'Hoy', icon: 'today-outline' },
  { key: 'UPCOMING', label: 'Próximos', icon: 'calendar-outline' },
  { key: 'AVAILABLE', label: 'Ofertas', icon: 'car-outline', name: 'Reservas disponibles' },
  { key: 'HISTORY', label: 'Historial', icon: 'time-outline' },
];

/** The expected income from accepted reservations, how they are paid, and the tabs. */
export function Overview({ agenda }: { agenda: DriverAgenda }) {
  const { styles, colors } = useThemed(sheet);
  // This is lost when the component is mounted elsewhere, so the note closes if a change of letter
  // size moves the overview into or out of the list.
  const [isOpen, setIsOpen] = useState(false);
  // While `isKnown` is false, the income and the counts show the `UNKNOWN` mark, even if `lists`
  // still holds cards from an earlier read. An old number would look current, and a zero would
  // look like an answer.
  const { income, isKnown, lists, tab } = agenda;
  return (
    <View style={styles.block}>
      <View style={styles.income}>
        <KeltoBrandMark size={30} color="#B6F000" />
        <View style={styles.fill}>
          <Text style={styles.light}>Ingresos previstos</Text>
          <Text style={styles.figure}>{isKnown ? income.total : UNKNOWN}</Text>
          <Text style={styles.faint}>Neto estimado · No disponible para retiro</Text>
        </View>
        <View style={styles.count}>
          <Text style={styles.figure}>{isKnown ? income.count : UNKNOWN}</Text>
          <Text style={styles.faint}>Con neto previsto</Text>
        </View>
      </View>
      <Press
        aria-expanded={isOpen}
        onPress={() => setIsOpen(!isOpen)}
        style={[styles.rule, isOpen && styles.openRule]}
      >
        <Text style={[styles.fill, styles.label]}>Saldo KELTO · Liquidación al finalizar</Text>
        <Icon
          name={isOpen ? 'chevron-up' : 'information-circle-outline'}
          size={18}
          color={colors.muted}
        />
      </Press>
      {isOpen && (
        <View style={styles.detail}>
          <Text style={styles.text}>
            Acepta únicamente horarios que puedas cumplir. Conéctate antes de la recogida con la
            unidad reservada. Las nuevas reservas se activan manualmente por el pasajero y solo se
            liquida un viaje completado y pagado.
          </Text>
          <Text style={styles.text}>
            Las reservas anteriores conservan sus condiciones originales.
          </Text>
        </View>
      )}
      <View role="tablist" style={styles.tabs}>
        {TABS.map(({ key, label, icon, name }) => {
          const isChosen = key === tab;
          // Made a string because it is used both as visible text and as the accessibility value,
          // which takes text. A known empty list gives "0", not the unknown mark.
          const count = isKnown ? String(lists[key].length) : UNKNOWN;
          // The accessibility label replaces the text inside the tab for screen readers, so the
          // count has to be passed separately as the value.
          return (
            <Press
              key={key}
              accessibilityRole="tab"
              accessibilityLabel={name ?? label}
              accessibilityValue={{ text: count }}
              aria-selected={isChosen}
              onPress={() => agenda.selectTab(key)}
              style={[styles.tab, isChosen && styles.chosen]}
            >
              <View style={styles.top}>
                <Icon name={icon} size={15} color={isChosen ? colors.white : colors.muted} />
                <Text maxFontSizeMultiplier={1.2} style={[styles.label, isChosen && styles.white]}>
                  {count}
                </Text>
              </View>
              <Text
                numberOfLines={1}
                maxFontSizeMultiplier={1.2}
                style={[styles.tabLabel, isChosen && styles.white]}
              >
                {label}
              </Text>
            </Press>
          );
        })}
      </View>
    </View>
  );
}

/**
 * The tabs share the row equally: on a screen 360 wide, 28 of side padding and three gaps of 6
 * leave 314, or 78.5 for each. That is why the labels stay on one line and their growth is capped
 * at 1.2, which takes size 11 to 13.2 at most. `chosen` and `openRule` change colours only, so
 * nothing shifts when they apply, and they must come after the base style to win.
 */
const sheet = createThemedStyleSheet((c) => ({
  block: { gap: 7 },
  fill: { flex: 1, minWidth: 0 },
  income: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 9,
    borderRadius: 15,
    backgroundColor: c.brandNavy,
  },
  count: { alignItems: 'flex-end', maxWidth: 90 },
  light: { ...texts.label, color: c.white },
  figure: { fontFamily: fonts.black, fontSize: 20, color: c.white },
  faint: { fontFamily: fonts.medium, fontSize: 10.5, color: '#B9CCE8', __keltoFixedColors: true },
  rule: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 44,
    paddingHorizontal: 12,
    borderRadius: 12,
  },
  openRule: { borderColor: c.muted },
  detail: { gap: 6, paddingHorizontal: 6 },
  text: { ...texts.note, lineHeight: 17, color: c.muted },
  tabs: { flexDirection: 'row', gap: 6 },
  tab: {
    ...bordered(c),
    flex: 1,
    minWidth: 0,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 48,
    borderRadius: 12,
  },
  chosen: { borderColor: c.blue, backgroundColor: c.brandNavy },
  top: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  label: { ...texts.label, color: c.text },
  tabLabel: { fontFamily: fonts.bold, fontSize: 11, color: c.muted },
  white: { color: c.white },
}));
