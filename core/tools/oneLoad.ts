import { createNewest } from './newest';

/**
 * Runs one load at a time. After `drop` the running one no longer counts, and the next can begin.
 */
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
