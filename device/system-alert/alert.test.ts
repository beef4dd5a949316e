import { appStateControls } from '@/device/app-state/index.simulated';

import { systemAlert, systemAlertControls } from './index.simulated';

test('an alert waits for its answer, and reports it only once', () => {
  const answers: string[] = [];
  const ask = (cancelable: boolean) =>
    systemAlert.show(
      'Ubicación',
      'Kelto usa tu ubicación.',
      [
        { text: 'Ahora no', style: 'cancel', onPress: () => answers.push('no') },
        { text: 'Continuar', onPress: () => answers.push('yes') },
      ],
      { cancelable, onDismiss: () => answers.push('dismissed') },
    );

  ask(false);
  systemAlertControls.dismiss();
  expect(systemAlertControls.shown()?.buttons).toEqual(['Ahora no', 'Continuar']);
  systemAlertControls.press('Continuar');
  expect(() => systemAlertControls.press('Continuar')).toThrow();

  ask(true);
  systemAlertControls.dismiss();
  expect(systemAlertControls.shown()).toBeNull();
  expect(answers).toEqual(['yes', 'dismissed']);
});

test('an alert that is requested while the app is paused appears on its return', () => {
  const onPress = jest.fn();
  appStateControls.set('background');
  systemAlert.show('Activa huella digital', '', [{ text: 'Activar', onPress }]);
  expect(systemAlertControls.shown()).toBeNull();
  appStateControls.set('active');
  systemAlertControls.press('Activar');
  expect(onPress).toHaveBeenCalledTimes(1);
});
