import { spawn } from 'node:child_process';
import { constants } from 'node:os';
import { fileURLToPath } from 'node:url';

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

const GRACE_MS = 4000;
const running = new Set();

/**
 * Starts a program in its own process group, so that everything it starts itself (workers,
 * compilers) ends with it. A program that could lose data (`endsItself`) is asked to end, and never
 * killed.
 */
function start(
  program,
  args,
  { env = {}, stdio = ['ignore', 'pipe', 'pipe'], endsItself = false } = {},
) {
  const child = spawn(program, args, {
    cwd: ROOT,
    env: { ...process.env, ...env },
    stdio,
    detached: true,
  });
  running.add(child);
  child.endsItself = endsItself;
  child.ended = new Promise((resolve) => {
    const end = (code) => {
      running.delete(child);
      // Some programs report success even if they were told to end halfway.
      resolve(child.wasStopped ? 1 : (code ?? 1));
    };
    child.on('close', end);
    child.on('error', () => end(1));
  });
  return child;
}

export const startNode = (args, options) => start(process.execPath, args, options);
export const runNode = (args, options) => run(process.execPath, args, options);

/** Runs a program to its end. `output` is everything that it wrote, in order. */
export async function run(program, args, { onOutput = () => {}, ...options } = {}) {
  const child = start(program, args, options);
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding('utf8').on('data', (text) => {
      output += text;
      onOutput(text);
    });
  }
  return { code: await child.ended, output };
}

export async function stopAll() {
  const children = [...running];
  for (const child of children) signalGroup(child, 'SIGTERM');
  const late = setTimeout(() => children.forEach(hurry), GRACE_MS);
  await Promise.all(children.map((child) => child.ended));
  clearTimeout(late);
}

function hurry(child) {
  if (!child.endsItself) signalGroup(child, 'SIGKILL');
  else if (running.has(child)) {
    console.info(
      `Waiting for process ${child.pid} to save its data. "kill -9 ${child.pid}" would lose it.`,
    );
  }
}

function signalGroup(child, signal) {
  child.wasStopped = true;
  try {
    process.kill(-child.pid, signal);
  } catch {
    // The whole group has ended already.
  }
}

/**
 * Runs a command of the project. Ctrl+C, a closed terminal or a plain kill end everything that it
 * has started. So does its own failure, which is reported in one message.
 */
export function runCommand(main) {
  let isEnding = false;
  // A closed terminal accepts no more output, which is no reason to fail.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {});
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, () => {
      if (isEnding) return;
      isEnding = true;
      void stopAll().then(() => process.exit(128 + constants.signals[signal]));
    });
  }
  process.on('exit', () => {
    for (const child of running) signalGroup(child, child.endsItself ? 'SIGTERM' : 'SIGKILL');
  });
  main().then(
    (code = 0) => isEnding || process.exit(code),
    async (error) => {
      if (isEnding) return;
      console.error(error.message);
      await stopAll();
      process.exit(1);
    },
  );
}
