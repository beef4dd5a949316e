import { ONBOARDING_COMPLETE_KEY } from '@/core/storage/keys';

import { road, until } from '../road';

road(
  'vehicles drive on the phone’s own map',
  async ({ memory, signIn, start }) => {
    await signIn('pasajera');
    memory.secure.set(ONBOARDING_COMPLETE_KEY, '1');
    const { views, diary, sees } = start({ launchUrl: 'kelto://passenger/tracking' });
    views.open();
    await sees('3 visibles');
    const isMoved = () => diary.calls.some(({ method }) => method === 'setCoordinates');
    await until('a vehicle that moves', isMoved);
  },
  { sim: true, simVehicles: 3 },
);
