import { Text, TextInput, type TextInputProps, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Sheet } from '@/core/ui/Sheet';
import { texts } from '@/core/ui/texts';

import { canSend, CATEGORIES } from './supportRules';
import type { NewTicket } from './useSupportCenter';

export function NewTicketSheet(props: NewTicket) {
  const { isShown, close, draft, change, busy, error, send } = props;
  const { styles, colors } = useThemed(sheet);
  return (
    <Sheet
      open={isShown}
      eyebrow="NUEVA CONSULTA"
      title="¿En qué podemos ayudarte?"
      caption="Cuéntanos lo necesario y abriremos una conversación."
      ignoresVeil={busy}
      onClose={close}
    >
      <Text style={styles.label}>Motivo</Text>
      <View style={styles.categories}>
        {CATEGORIES.map(({ key, label, icon }) => {
          const isChosen = key === draft.category;
          const ink = isChosen ? colors.onLime : colors.text;
          return (
            <Press
              key={key}
              aria-selected={isChosen}
              onPress={() => change({ category: key })}
              style={[styles.category, isChosen && styles.chosen]}
            >
              <Icon name={icon} size={16} color={ink} />
              <Text style={[styles.categoryLabel, { color: ink }]}>{label}</Text>
            </Press>
          );
        })}
      </View>
      <Field
        label="Asunto"
        placeholder="Ej. Mi recarga no aparece"
        maxLength={120}
        value={draft.subject}
        onChangeText={(subject) => change({ subject })}
      />
      <Field
        label="Mensaje"
        placeholder="Explícanos qué ocurrió…"
        maxLength={2000}
        multiline
        value={draft.message}
        onChangeText={(message) => change({ message })}
      />
      {!!error && (
        <Text {...ANNOUNCED_ERROR} style={styles.error}>
          {error}
        </Text>
      )}
      <Button
        large
        icon="send"
        label={busy ? 'Creando consulta…' : 'Enviar consulta'}
        waiting={busy}
        disabled={busy || !canSend(draft)}
        onPress={() => void send()}
      />
    </Sheet>
  );
}

function Field({ label, ...input }: TextInputProps & { label: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.block}>
      <Text style={styles.label}>{label}</Text>
      <TextInput
        accessibilityLabel={label}
        placeholderTextColor={colors.muted}
        {...input}
        style={[styles.field, input.multiline && styles.tall]}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  label: { ...texts.label, color: c.text },
  categories: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  category: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 44,
    paddingHorizontal: 13,
    borderWidth: 1,
    borderRadius: radius.pill,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  chosen: { borderColor: c.lime, backgroundColor: c.lime },
  categoryLabel: texts.label,
  block: { gap: 6 },
  field: {
    ...texts.body,
    minHeight: 50,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderWidth: 1,
    borderRadius: radius.md,
    borderColor: c.line,
    fontSize: 15,
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  tall: { minHeight: 120, maxHeight: 220, textAlignVertical: 'top' },
  error: { ...texts.label, color: c.danger },
}));
