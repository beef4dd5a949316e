import { createNewest } from './newest';

/** One load at a time. One that was dropped doesn't count any more, and holds nobody up. */
export function createOneLoad() {
  const loads = createNewest();
  let running = () => false;
  return {
    async run<Answer>(read: () => Promise<Answer>, take: (answer: Answer) => void): Promise<void> {
      if (running()) return;
      const isNewest = loads.start();
      running = isNewest;
      try {
        const answer = await read();
        if (isNewest()) take(answer);
      } finally {
        if (running === isNewest) running = () => false;
      }
    },
    drop: loads.drop,
  };
}
