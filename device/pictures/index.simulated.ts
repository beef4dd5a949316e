import { hasScreen } from '@/device/page';
import { simulatedPermission } from '@/device/simulated/permission';
import { controls, kept, onReset } from '@/device/simulated/phone';

import type { Pictures } from './types';

const permissions = {
  camera: simulatedPermission('camera', {
    title: '¿Permitir que Kelto tome fotos?',
    message: 'Kelto podrá usar la cámara mientras está abierta.',
  }),
  library: simulatedPermission('library', {
    title: '¿Permitir que Kelto vea tus fotos?',
    message: 'Kelto podrá leer las fotos de este teléfono.',
  }),
};

// The first bytes of a JPEG: what the service looks at.
const SMALL_JPEG = '/9j/4AAQSkZJRgABAQEASABIAAD/wAARCALQAtAD';
let chosen: string | null = 'file:///photo.jpg';
let jpegs: string[] = [];
let endsApp = false;
const pending = kept<string | null>('pendingPicture', null);
onReset(() => {
  endsApp = false;
  chosen = 'file:///photo.jpg';
  jpegs = [];
});

/** The phone on the desk chooses among the computer's own files. */
const onDesk = async () => (await import('./browserPictures')).browserPictures;

export const pictures: Pictures = {
  requestPermission: (from) => permissions[from].request(),
  async choose(from, options) {
    if (hasScreen) return (await onDesk()).choose(from, options);
    if (!endsApp) return chosen;
    endsApp = false;
    pending.write(chosen);
    return new Promise(() => undefined);
  },
  async interrupted() {
    const uri = pending.read();
    pending.write(null);
    return uri;
  },
  squareJpeg: async (uri, options) =>
    hasScreen ? (await onDesk()).squareJpeg(uri, options) : nextJpeg(uri, options.size),
  wholeJpeg: async (uri, options) =>
    hasScreen ? (await onDesk()).wholeJpeg(uri, options) : nextJpeg(uri, options.width),
};

function nextJpeg(uri: string, width: number) {
  if (!uri) return { base64: '', uri: '' };
  return { base64: jpegs.shift() ?? SMALL_JPEG, uri: `${uri}-${width}` };
}

export const picturesControls = controls('pictures', {
  setPermission: (
    from: keyof typeof permissions,
    ...state: Parameters<typeof permissions.camera.set>
  ) => permissions[from].set(...state),
  /** The address of the picture that the user will choose; null when they go back without one. */
  setChosen(uri: string | null) {
    chosen = uri;
  },
  /**
   * Makes the system end the app while the next camera or gallery is open. Only the next start gets
   * the picture.
   */
  endAppBehind() {
    endsApp = true;
  },
  /** The base64 texts of the next pictures that are made smaller. */
  nextJpegs(...base64: string[]) {
    jpegs = base64;
  },
});
