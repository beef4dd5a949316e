import type { io as connect } from 'socket.io-client';

import { ONBOARDING_COMPLETE_KEY, PREFERRED_MODE_KEY, USER_KEY } from '@/core/storage/keys';

import { PASSWORD, flow, until } from '../flow';
import type { Network } from '../network';

const losses: [name: string, lose: (network: Network) => void][] = [
  ['a phone without internet', (network) => network.setConnected(false)],
  ['an answer that breaks off', (network) => network.breakOff()],
];

for (const [name, lose] of losses) {
  flow(`${name} is reported as a lost connection`, async ({ start }) => {
    const { views, network, sees } = start({ launchUrl: 'kelto://passenger/login' });
    views.open();
    await sees('Entrar a Kelto');
    lose(network);
    views.write('Correo o teléfono', 'pasajera@example.com');
    views.write('Contraseña', PASSWORD);
    views.press('Entrar a Kelto');
    await sees('No pudimos conectar con Kelto. Revisa tu conexión a internet.');
  });
}

flow(
  'a signed-in passenger can start without internet, and continues when it is back',
  async (stage) => {
    const { call } = await stage.signIn('pasajera');
    const { data } = await call('GET', '/auth/me');
    stage.memory.secure.set(USER_KEY, JSON.stringify(data));
    stage.memory.secure.set(PREFERRED_MODE_KEY, 'passenger');
    stage.memory.secure.set(ONBOARDING_COMPLETE_KEY, '1');
    const { views, network, sees } = stage.start();
    network.setConnected(false);
    views.open();
    await sees('Hola, Pasajera');
    await sees('Sin internet');
    network.setConnected(true);
    await until('the end of the notice', () => !views.texts().includes('Sin internet'));
    await until('fresh answers', () => network.requests.some(({ status }) => status === 200));
  },
);

flow(
  'the realtime channel works by polling and by a socket, and reports its end',
  async (stage) => {
    const { token } = await stage.signIn('pasajera');
    const { add, network } = stage.start();
    const { io } = add('node_modules/socket.io-client/dist/socket.io.js') as { io: typeof connect };
    const heard: string[] = [];
    for (const transport of ['polling', 'websocket']) {
      const options = { auth: { token }, transports: [transport], forceNew: true };
      const socket = io('http://kelto.example', { ...options, reconnection: false });
      socket.on('kelto:session:ready', () => heard.push(`${transport} is ready`));
      socket.on('disconnect', () => heard.push(`${transport} has ended`));
      socket.emit('kelto:resync');
      await until(`the answer by ${transport}`, () => heard.includes(`${transport} is ready`));
    }
    network.setConnected(false);
    await until('the end of both', () => heard.length === 4);
  },
);
