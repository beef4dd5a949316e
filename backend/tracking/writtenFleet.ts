import { ENVELOPE } from '../http/server';
import type { World } from '../world';
import type { Sighting } from './sight';
import { writeTrackedUnit } from './trackedUnit';

const COMMA = Buffer.from(',');
const END = Buffer.from(`]}${ENVELOPE.end}`);

/**
 * Writes answers that contain all vehicles, and a little more for the place from which somebody
 * asks. A thousand open homes ask every five seconds. As long as neither the vehicles nor `words`
 * change, they all get the same answer, which is written and compressed only once.
 */
export function writtenFleet(world: World) {
  const written = new WeakMap<readonly Sighting[], { end: Buffer; answers: Map<string, Buffer> }>();

  /** `words` stands for what `rest` returns, which is only written if these words are new. */
  return (sightings: readonly Sighting[], words: string, rest: () => object): Buffer => {
    const { end, answers } = written.get(sightings) ?? writeUnits(sightings);
    const known = answers.get(words);
    if (known) return known;
    const begin = `${ENVELOPE.begin}${JSON.stringify(rest()).slice(0, -1)},"units":[`;
    const answer = Buffer.concat([Buffer.from(begin), end]);
    answers.set(words, answer);
    return answer;
  };

  function writeUnits(sightings: readonly Sighting[]) {
    const units = sightings.map((sighting) => writeTrackedUnit(world, sighting).json);
    const list = units.flatMap((unit, index) => (index > 0 ? [COMMA, unit] : [unit]));
    const view = { end: Buffer.concat([...list, END]), answers: new Map<string, Buffer>() };
    written.set(sightings, view);
    return view;
  }
}
