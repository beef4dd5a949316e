import { Clock } from './clock';

test('what falls due on the way happens in order, each at its own time', async () => {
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

test('it runs by itself too', async () => {
  const clock = new Clock();
  await new Promise<void>((resolve) => void clock.after(20, resolve));
  clock.after(60_000, () => {});
  clock.stop();
});
