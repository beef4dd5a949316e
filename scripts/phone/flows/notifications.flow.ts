import { ONBOARDING_COMPLETE_KEY, PREFERRED_MODE_KEY } from '@/core/storage/keys';
import { driverMessageTag } from '@/domain/messages';

import { flow, until } from '../flow';
import type { Network } from '../network';

const answer = (notificationId: string) => ({
  title: 'Te respondimos',
  data: { targetMode: 'PASSENGER', type: 'SUPPORT', notificationId },
});

/** The ids of the messages that were marked as read, which opening their screen does. */
const opened = ({ requests }: Network) => [
  ...new Set(requests.flatMap(({ url }) => /notifications\/([\w-]+)\/read/.exec(url)?.[1] ?? [])),
];

flow(
  'a tap opens its screen in only one run of the app, and the open app clears other notifications',
  async (stage) => {
    const { memory, start } = stage;
    await stage.signIn('pasajera');
    memory.secure.set(PREFERRED_MODE_KEY, 'passenger');
    memory.secure.set(ONBOARDING_COMPLETE_KEY, '1');

    const first = start();
    first.notifications.arrive({ title: 'Nuevo pasajero', data: { targetMode: 'DRIVER' } });
    first.notifications.tap(first.notifications.arrive(answer('n-1')));
    first.views.open();
    await until('the screen of the first notice', () => opened(first.network).includes('n-1'));

    const second = start();
    second.notifications.arrive({ title: 'Nuevo pasajero', data: { targetMode: 'DRIVER' } });
    const tag = `${driverMessageTag('cuenta-pasajera')}1`;
    const kept = [
      second.notifications.arrive({ title: 'Soporte respondió', tag }),
      second.notifications.arrive({ title: 'Soporte respondió', data: { tag }, isByApp: true }),
    ];
    second.views.open();
    await second.sees('Hola, Pasajera');
    await until('only the messages are left', () => `${[...memory.notices.keys()]}` === `${kept}`);
    second.notifications.tap(second.notifications.arrive(answer('n-2')));
    await until('the screen of the second notice', () => opened(second.network).includes('n-2'));
    expect(opened(second.network)).toEqual(['n-2']);
    expect([...memory.notices.keys()]).toEqual(kept);
  },
);
