/*
 * Collects an incident type and an optional note from the driver and sends them as a report. Both
 * inputs live in the shared operation state: a tap or a keystroke goes out through
 * describeIncident and comes back through useOperation. The send button passes neither of them
 * along, so the report depends on what that state holds at the time of the press.
 */
import { ScrollView, Text, TextInput } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Sheet } from '@/core/ui/Sheet';
import { texts } from '@/core/ui/texts';

import { OPERATION_INCIDENT_TYPES } from '../../incidents';
import { useActions, useOperation } from '../operationContext';

/**
 * Doubles as the accessibility label, because a placeholder disappears once the driver has typed
 * something.
 */
const NOTE = 'Describe brevemente lo que ocurre (opcional)';

export function IncidentSheet() {
  const { styles, colors } = useThemed(sheet);
  // describeIncident gets one field per call, either the type or the note, so it has to leave the
  // other one as it was.
  const { closeSheet, describeIncident, reportIncident } = useActions();
  // While this equals none of the listed types, no chip is highlighted.
  const chosen = useOperation(({ incidentType }) => incidentType);
  const note = useOperation(({ incidentNote }) => incidentNote);
  const busy = useOperation((state) => state.busy);
  return (
    <Sheet open eyebrow="OPERACIÓN KELTO" title="Reportar incidencia" onClose={closeSheet}>
      <ScrollView
        horizontal
        // Let the first tap choose a type while the keyboard is open.
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        style={styles.strip}
        contentContainerStyle={styles.types}
      >
        {OPERATION_INCIDENT_TYPES.map(({ type, label, icon }) => {
          // The one test behind the selected state, fill, icon and text colour, so a chip cannot
          // look chosen and be announced otherwise.
          const isChosen = type === chosen;
          return (
            <Press
              key={type}
              aria-selected={isChosen}
              onPress={() => describeIncident({ incidentType: type })}
              style={[styles.type, isChosen && styles.chosen]}
            >
              <Icon name={icon} size={22} color={isChosen ? colors.white : colors.text} />
              <Text style={[styles.label, isChosen && styles.chosenLabel]}>{label}</Text>
            </Press>
          );
        })}
      </ScrollView>
      <TextInput
        multiline
        maxLength={500}
        accessibilityLabel={NOTE}
        placeholder={NOTE}
        placeholderTextColor={colors.muted}
        value={note}
        onChangeText={(incidentNote) => describeIncident({ incidentNote })}
        style={styles.note}
      />
      <Button large icon="send" label="Enviar reporte" loading={busy} onPress={reportIncident} />
    </Sheet>
  );
}

/**
 * The strip's -18 margin and the 18 padding of its content cancel out: the first chip starts where
 * it would without them, yet chips can scroll out to the edge. Change both together. The
 * transparent border on type reserves its width, so a chip keeps its size when chosen gives it a
 * visible one.
 */
const sheet = createThemedStyleSheet((c) => ({
  // To both edges of the sheet, so that the next type is partly visible: there are more than two.
  strip: { marginHorizontal: -18 },
  types: { gap: 8, paddingHorizontal: 18 },
  type: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 52,
    paddingHorizontal: 12,
    borderRadius: 26,
    borderWidth: 1,
    borderColor: 'transparent',
    backgroundColor: c.surfaceAlt,
  },
  // As on navy buttons, the border only shows in dark mode.
  chosen: { borderColor: 'rgba(133, 184, 255, 0.28)', backgroundColor: c.brandNavy },
  label: { ...texts.strong, fontSize: 15, color: c.text },
  chosenLabel: { color: c.white },
  note: {
    minHeight: 96,
    padding: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: c.line,
    textAlignVertical: 'top',
    ...texts.body,
    fontSize: 16,
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
}));
