import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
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
    await pause(PAUSE_MS);
  }
  // After a crash of the machine, another program may have that process id.
  const hint = `If process ${readIfThere(file)} is something else, delete ${file}.`;
  throw new Error(`Another Kelto service is running on ${folder}. Stop it first. ${hint}`);
}

/**
 * Takes the lock, unless a running service has it. If that service was killed, its file is still
 * there and is replaced. Another service could do the same between the check and the write. So each
 * one first creates a file of its own, and tries again later if it finds that of another one.
 */
function take(file: string): boolean {
  const own = `${file}-${process.pid}`;
  writeFileSync(own, '');
  try {
    const others = readdirSync(path.dirname(file)).map((name) => Number(name.split('in-use-')[1]));
    if ([...others, Number(readIfThere(file))].some(isRunning)) return false;
    writeFileSync(file, String(process.pid));
    return true;
  } finally {
    rmSync(own, { force: true });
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
