/**
 * `npm run measure`: measures what the app costs, next to an empty app of the same toolkit. Only
 * the ratios can be compared between machines.
 */
import { mkdirSync, readFileSync, statSync } from 'node:fs';
import path from 'node:path';

import { build, isFresh } from '../builds.mjs';
import { needChromium } from '../chromium.mjs';
import { ROOT, runCommand, runNode } from '../processes.mjs';
import { during } from '../progress.mjs';
import { loadTestSettings } from '../settings.mjs';
import { buildEmptyApp } from './emptyApp.mjs';
import { measureFirstVehicle } from './firstVehicle';
import { measureOffers } from './offers';
import { measureOpenHome } from './openHome';
import { measureScreens } from './screens';
import { measureTraffic, type Traffic } from './traffic';
import { measureVehicles } from './vehicles';

async function main() {
  loadTestSettings();
  process.env.CHROMIUM_PATH = await needChromium();
  await during('Building both apps', buildBoth);
  const { empty, first, signIn } = await during('Opening their screens', measureScreens);
  const firstVehicle = await during('Waiting for a vehicle on the home', measureFirstVehicle);
  const vehicles = await during('Driving 200 vehicles through the town', measureVehicles);
  const openHome = await during('Leaving the home open beside them', measureOpenHome);
  const offers = await during('Asking one driver for twelve rides', measureOffers);
  const traffic = await during('Leaving screens open', measureTraffic);
  const positions = await during('Driving for an hour and parking for an hour', countPositions);
  const service = await during('Opening four thousand homes', () => inItsOwn('fullTown.ts'));
  const { MEASURED_DATABASE: url } = process.env;
  const years = url
    ? await during('Playing years of a town', () => inItsOwn('years.ts', url))
    : 'Name an empty PostgreSQL database in MEASURED_DATABASE to see a town after years.\n';

  const row = (title: string, unit: string, ours: number, theirs?: number) =>
    [
      title.padEnd(38),
      `${Math.round(ours)} ${unit}`.padStart(10),
      theirs ? `${Math.round(theirs)} ${unit}`.padStart(10) : '',
      theirs ? (ours / theirs).toFixed(2).padStart(7) : '',
    ].join(' ');
  const spent = (title: string, { calls, bytes, costliest: [most] }: Traffic) => [
    row(`calls in 10 minutes ${title}`, '', calls),
    row(`bytes in 10 minutes ${title}`, 'kB', bytes / 1000),
    ...(most ? [row(`  ${most.path.replace('/api/v1/', '')}`, 'kB', most.bytes / 1000)] : []),
  ];
  console.info(
    [
      '',
      `${''.padEnd(38)} ${'Kelto'.padStart(10)} ${'empty app'.padStart(10)} ${'ratio'.padStart(7)}`,
      row('on the line until the first screen', 'kB', first.bytes / 1000, empty.bytes / 1000),
      row('on the line until the sign-in', 'kB', signIn.bytes / 1000, empty.bytes / 1000),
      row('time to the first screen', 'ms', first.ms, empty.ms),
      row('time to the passenger sign-in', 'ms', signIn.ms, empty.ms),
      row('time to the passenger’s home', 'ms', firstVehicle.homeMs),
      row('time to a vehicle on the move there', 'ms', firstVehicle.movingMs),
      row('Android bytecode', 'kB', bytecode('android') / 1000, bytecode('empty') / 1000),
      row('frames on a map with 200 vehicles', '/s', vehicles.frames),
      row('longest task on that map', 'ms', vehicles.longestTaskMs),
      row('frames on the home beside them', '/s', openHome.frames),
      row('longest task on the home', 'ms', openHome.longestTaskMs),
      row('frames with twelve offers', '/s', offers.frames),
      row('longest task with twelve offers', 'ms', offers.longestTaskMs),
      ...spent('of the home', traffic.home),
      ...spent('of the operation', traffic.operation),
      ...spent('in the background', traffic.background),
      row('positions in an hour of driving', '', positions.driving),
      row('positions in an hour parked', '', positions.parked),
      '',
      'Ten minutes of a screen are one minute, times ten.',
      '',
      'The service, with 4,000 open homes and 200 vehicles at the evening of a long day:',
      service,
      years,
    ].join('\n'),
  );
}

async function buildBoth() {
  const builds = [buildEmptyApp()];
  for (const site of ['web', 'desk']) if (!isFresh(site)) builds.push(build(site));
  if (!isFresh('android')) builds.push(build('android', { platform: 'android', env: {} }));
  const failed = (await Promise.all(builds)).find(({ code }) => code !== 0);
  if (failed) throw new Error(`${failed.output}\nThe apps could not be built.`);
}

function bytecode(app: string): number {
  const folder = path.join(ROOT, 'dist', app);
  const { fileMetadata } = JSON.parse(readFileSync(path.join(folder, 'metadata.json'), 'utf8'));
  return statSync(path.join(folder, fileMetadata.android.bundle)).size;
}

/** Runs a measurement in its own process, so that nothing else is counted. */
async function inItsOwn(file: string, ...args: string[]): Promise<string> {
  const { code, output } = await runNode(['--import', 'tsx', `scripts/measure/${file}`, ...args]);
  if (code !== 0) throw new Error(output);
  return output;
}

/** Uses Jest, which resolves the app's modules for the simulated phone. */
async function countPositions(): Promise<{ driving: number; parked: number }> {
  const file = path.join(ROOT, '.kelto', 'results', 'positions.json');
  mkdirSync(path.dirname(file), { recursive: true });
  const { code, output } = await runNode(
    ['node_modules/jest/bin/jest.js', '--config', 'scripts/measure/jest.config.js'],
    { env: { MEASURED_POSITIONS: file } },
  );
  if (code !== 0) throw new Error(output);
  return JSON.parse(readFileSync(file, 'utf8'));
}

runCommand(main);
