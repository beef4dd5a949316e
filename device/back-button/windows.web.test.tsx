import { act } from 'react';
import { Text } from 'react-native';

import { SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { systemAlert } from '@/device/system-alert/index.simulated';
import { show } from '@/testing/browserPage';

import { backButton, backButtonControls } from './index.simulated';

test('the back button closes the question, then the dialog, and only then leaves the screen', async () => {
  const events: string[] = [];
  const note = (event: string) => () => void events.push(event);
  const dialog = (visible: boolean) => (
    <SafeDialogModal aria-label="Ventana" visible={visible} onRequestClose={note('dialog')}>
      <Text>Elige una ciudad</Text>
    </SafeDialogModal>
  );
  backButton.onPress(note('screen'));
  await show(dialog(true));
  systemAlert.show('¿Seguro?', '', [], { cancelable: true, onDismiss: note('question') });

  const press = () => act(async () => void backButtonControls.press());
  await press();
  await press();
  await show(dialog(false));
  await press();
  expect(events).toEqual(['question', 'dialog', 'screen']);
});
