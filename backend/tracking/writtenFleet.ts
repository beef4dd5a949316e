import { ENVELOPE } from '../http/server';
import type { World } from '../world';
import type { Sighting } from './sight';
import { writeTrackedUnit } from './trackedUnit';

const COMMA = Buffer.from(',');
const END = Buffer.from(`]}${ENVELOPE.end}`);

/**
 * Answers that hold all vehicles, and a few words more for the place from which somebody asks. A
 * thousand open homes ask every five seconds: as long as no vehicle has changed, the same words get the
 * same answer, which is written and packed once.
 */
export function writtenFleet(world: World) {
  let units: Buffer[] = [];
  let end = END;
  let answers = new Map<string, Buffer>();

  return (sightings: readonly Sighting[], rest: object): Buffer => {
    const now = sightings.map((sighting) => writeTrackedUnit(world, sighting));
    if (now.length !== units.length || now.some((unit, index) => unit !== units[index])) {
      units = now;
      const list = now.flatMap((unit, index) => (index > 0 ? [COMMA, unit] : [unit]));
      end = Buffer.concat([...list, END]);
      answers = new Map();
    }
    const begin = `${ENVELOPE.begin}${JSON.stringify(rest).slice(0, -1)},"units":[`;
    const answer = answers.get(begin) ?? Buffer.concat([Buffer.from(begin), end]);
    answers.set(begin, answer);
    return answer;
  };
}
