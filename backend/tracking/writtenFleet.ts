import { ENVELOPE } from '../http/server';
import type { World } from '../world';
import type { Sighting } from './sight';
import { writeTrackedUnit } from './trackedUnit';

const COMMA = Buffer.from(',');
const END = Buffer.from(`]}${ENVELOPE.end}`);

/**
 * Answers that hold all vehicles, and a few words more for the place from which somebody asks. A
 * thousand open homes ask every five seconds: as long as the view of the town is the same, the same words
 * get the same answer, which is written and packed once.
 */
export function writtenFleet(world: World) {
  const written = new WeakMap<readonly Sighting[], { end: Buffer; answers: Map<string, Buffer> }>();

  /** `words` names what the rest says: the same ones aren't written again. */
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
