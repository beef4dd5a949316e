import { PREFERRED_MODE_KEY } from '@/core/storage/keys';

import { road } from '../road';

road('the driver’s map opens in the navigator’s own view', async (stage) => {
  const { memory, start, signIn } = stage;
  await signIn('mixta');
  memory.secure.set(PREFERRED_MODE_KEY, 'driver');
  const { views, sees } = start({ launchUrl: 'kelto://operation?unitId=unidad-mixta' });
  views.open();
  await sees('Preparando navegación…');
  await sees('Explorar');
});
