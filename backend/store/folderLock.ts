import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

// When a service restarts, the previous process may still be closing.
const TRIES = 20;
const PAUSE_MS = 250;

/**
 * Locks a folder against a second service, since two embedded databases would destroy its data.
 * Returns a function that unlocks it.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  const file = path.join(folder, 'in-use');
  for (let attempt = 1; attempt <= TRIES; attempt += 1) {
    if (take(file)) return () => rmSync(file, { force: true });
    if (isRunning(Number(readIfThere(file)))) await pause(PAUSE_MS);
    // The file was left behind by a service that was killed.
    else rmSync(file, { force: true });
  }
  // After a crash of the machine, another program may have that process id.
  const hint = `If process ${readIfThere(file)} is something else, delete ${file}.`;
  throw new Error(`Another Kelto service is running on ${folder}. Stop it first. ${hint}`);
}

function take(file: string): boolean {
  try {
    writeFileSync(file, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  }
}

function readIfThere(file: string): string {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return '';
  }
}

function isRunning(pid: number): boolean {
  if (!pid || pid === process.pid) return false;
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}
