import { Appointments } from './appointments';
import { Clock } from './clock';

test('advancing the clock runs all tasks that are due in order, each at its own time', async () => {
  const clock = new Clock();
  const start = clock.now();
  const happened: [string, number][] = [];
  const note = (name: string) => () => {
    happened.push([name, Math.round((clock.now() - start) / 1000)]);
  };
  clock.after(30_000, note('late'));
  clock.after(5000, () => {
    note('early')();
    clock.after(1000, note('follows'));
  });
  const callOff = clock.every(10_000, note('again'));
  clock.after(7000, note('never'))();
  await clock.advance(25_000);
  callOff();
  await clock.advance(60_000);
  expect(happened).toEqual([
    ['early', 5],
    ['follows', 6],
    ['again', 10],
    ['again', 20],
    ['late', 30],
  ]);
  clock.stop();
});

test('appointments come by their time, and those for the same time in the order they were made', () => {
  const waiting = new Appointments();
  const made = Array.from({ length: 500 }, (_, index) => (index * 7919) % 50).map((at, index) => ({
    at,
    index,
  }));
  for (const appointment of made) waiting.add({ ...appointment, ms: 0, task: () => {} });
  const taken = made.map(() => {
    const first = waiting.first();
    waiting.takeFirst();
    return first;
  });
  expect(taken).toMatchObject(made.toSorted((a, b) => a.at - b.at));
  expect(waiting.first()).toBeUndefined();
});

test('after the machine’s clock is set back, short waits go on, and long ones keep their time of day', async () => {
  const clock = new Clock();
  const happened: string[] = [];
  clock.every(1000, () => happened.push('second'));
  clock.after(2 * 3_600_000, () => happened.push('hour'));
  clock.set(clock.now() - 3_600_000);
  await clock.advance(1500);
  expect(happened).toEqual(['second']);
  await clock.advance(2 * 3_600_000);
  expect(happened).not.toContain('hour');
  clock.stop();
});

test('the clock also runs by itself', async () => {
  const clock = new Clock();
  await new Promise<void>((resolve) => void clock.after(20, resolve));
  clock.after(60_000, () => {});
  clock.stop();
});
