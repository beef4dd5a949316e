import { View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { DialogCard, DialogHead } from '@/core/ui/DialogCard';
import { useTones } from '@/driver/kit/useTones';

import { useActions, useOperation } from '../operationContext';

/** Asks the driver a yes-or-no question. */
export function ConfirmationDialog() {
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  const { answer } = useActions();
  const question = useOperation((state) => state.question);
  if (!question) return null;
  const { title, message, confirmText, destructive = false } = question;
  return (
    <DialogCard
      title={title}
      onBack={() => answer(false)}
      footer={
        <View style={styles.buttons}>
          <Button
            large
            kind="quiet"
            maxFontSizeMultiplier={1.5}
            label="Cancelar"
            onPress={() => answer(false)}
            style={styles.button}
          />
          <Button
            large
            kind={destructive ? 'danger' : 'lime'}
            maxFontSizeMultiplier={1.5}
            label={confirmText}
            onPress={() => answer(true)}
            style={styles.button}
          />
        </View>
      }
    >
      <DialogHead
        icon={destructive ? 'alert-circle' : 'checkmark-circle'}
        color={destructive ? tones.bad : tones.good}
        tile={destructive ? colors.dangerSoft : colors.softLime}
        title={title}
        text={message}
      />
    </DialogCard>
  );
}

const sheet = createThemedStyleSheet(() => ({
  buttons: { flexDirection: 'row', gap: 10 },
  button: { flex: 1, minHeight: 60, paddingHorizontal: 8 },
}));
