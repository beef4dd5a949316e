/**
 * `lockTogether.ts`: a process that gets a list of folders and locks each one at the given time. It
 * answers with the folders that it could lock.
 */
import { lockFolder } from '../store/folderLock';

process.on('message', async (times: [folder: string, at: number][]) => {
  const locked: string[] = [];
  const attempts = times.map(([folder, at]) => {
    // A timer isn't exact enough to start at the same moment as the other processes.
    while (Date.now() < at);
    return lockFolder(folder).then(() => locked.push(folder));
  });
  await Promise.allSettled(attempts);
  process.send?.(locked);
});
process.send?.('ready');
