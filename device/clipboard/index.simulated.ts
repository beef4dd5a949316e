import { controls, kept, onReset } from '@/device/simulated/phone';

import type { Clipboard } from './types';

const content = kept('clipboard', '');
let isRefusing = false;
onReset(() => {
  isRefusing = false;
});

export const clipboard: Clipboard = {
  async copy(text) {
    if (isRefusing) throw new Error('The clipboard is not available.');
    content.write(text);
  },
};

export const clipboardControls = controls('clipboard', {
  content: () => content.read(),
  setRefusing(next: boolean) {
    isRefusing = next;
  },
});
