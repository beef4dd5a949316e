/*
 * Lets the page choose the state of the phone's biometric reader and its reduced motion, and reads
 * both back on a timer, so that the lists also show changes made on the phone. One table turns a
 * choice into hardware, and `nameOf` turns hardware back into a choice.
 */
import type { BiometricHardware } from '@/device/biometrics/types';

import { choice, element, group, select, showChoice } from './elements';
import { controls, follow } from './phone';

const READY = { present: true, enrolled: true, strong: true };
/**
 * `locked` has the same hardware as `ready`: a lockout is a separate flag, not a property of the
 * reader.
 */
const READERS: Record<string, { text: string; hardware: Partial<BiometricHardware> }> = {
  ready: { text: 'Registrada', hardware: READY },
  locked: { text: 'Bloqueada 30 s', hardware: READY },
  weak: { text: 'De un lector débil', hardware: { ...READY, strong: false } },
  empty: { text: 'Ninguna registrada', hardware: { ...READY, enrolled: false } },
  none: { text: 'Sin lector', hardware: { present: false, enrolled: false, strong: false } },
};

/**
 * The phone's fingerprint or face reader, and whether its animations are reduced. Whose finger
 * touches the reader is asked on the phone's own screen.
 */
export function bodyGroup(): HTMLElement {
  const readers = Object.entries(READERS).map(([value, { text }]) => ({ value, text }));
  // Both calls are made for each choice, so choosing anything other than `locked` also lifts a
  // lockout.
  const finger = select(readers, 'ready', (value) => {
    controls('biometrics')?.setHardware(READERS[value]?.hardware ?? READY);
    controls('biometrics')?.setLockedOut(value === 'locked');
  });
  const motions = [
    { value: 'full', text: 'Normales' },
    { value: 'reduced', text: 'Reducidas' },
  ];
  const motion = select(motions, 'full', (value) =>
    controls('motion')?.setReduced(value === 'reduced'),
  );

  // The lockout is checked before the hardware, from which `nameOf` would answer `ready`. While
  // the app is starting there is no reader, and that list keeps its value.
  follow(() => {
    const reader = controls('biometrics');
    if (reader) showChoice(finger, reader.isLockedOut() ? 'locked' : nameOf(reader.hardware()));
    showChoice(motion, controls('motion')?.isReduced() ? 'reduced' : 'full');
  });

  return group(
    'Huella y animaciones',
    element('div', { className: 'lines' }, choice('Huella', finger), choice('Animaciones', motion)),
  );
}

/**
 * The order matters: a missing reader is `none` whatever the other flags say, and { present: true,
 * enrolled: false, strong: true } is `empty`, not `ready`.
 */
function nameOf({ present, enrolled, strong }: BiometricHardware): string {
  if (!present) return 'none';
  if (!enrolled) return 'empty';
  return strong ? 'ready' : 'weak';
}
