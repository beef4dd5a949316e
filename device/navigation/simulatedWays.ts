import { decodePoints, lengthMeters, type Point } from '@/domain/geometry';

/** A route of the simulated navigator. */
export interface Way {
  line: Point[];
  /** The instructions, each with the distance from the start at which it must be followed. */
  steps: { instruction: string; untilMeters: number }[];
}

type FindWay = (from: Point, to: Point) => Promise<Way | null>;

export const straightWay: FindWay = async (from, to) => ({
  line: [from, to],
  steps: [{ instruction: 'Llegarás a tu destino', untilMeters: lengthMeters([from, to]) }],
});

interface Answer {
  legs: { steps: { instruction: string; polyline: string }[] }[];
}

/** The phone on the desk asks the service for a route along its roads. */
export const townWay: FindWay = async (from, to) => {
  const places = new URLSearchParams({
    origin: `${from.lat},${from.lng}`,
    destination: `${to.lat},${to.lng}`,
  });
  const answer = await fetch(`/dev/way?${places}`).catch(() => null);
  if (!answer?.ok) return null;
  const [way] = (await answer.json()) as Answer[];
  const parts = (way?.legs ?? []).flatMap(({ steps }) => steps);
  const steps: Way['steps'] = [];
  let line: Point[] = [];
  parts.forEach(({ polyline }, index) => {
    line = [...line, ...decodePoints(polyline)];
    const instruction = parts[index + 1]?.instruction ?? 'Llegarás a tu destino';
    steps.push({ instruction, untilMeters: lengthMeters(line) });
  });
  return line.length > 1 ? { line, steps } : null;
};
