import axe from 'axe-core';
import type { AxeResults, NodeResult } from 'axe-core';
import type { Frame } from 'playwright-core';

/** Inks that the service's look fixes, although some are faint on light ground. */
const FIXED_INKS: Record<string, string> = {
  '#667a90': 'muted, for passengers',
  '#66788d': 'muted, for drivers',
  '#18a96f': 'green, for passengers',
  '#18a96b': 'green, for drivers',
  '#f59e0b': 'warning',
  '#e44949': 'danger',
};

const RULES = {
  // Names and words are both fixed, and often differ: "Maximizar mapa" reads "Ampliar".
  'label-content-name-mismatch': { enabled: false },
};

/** What keeps somebody from hearing, reading or reaching what the screen shows. */
export async function barriersOn(app: Frame): Promise<string[]> {
  await app.evaluate(axe.source);
  const { violations } = await app.evaluate(
    (rules) =>
      (globalThis as unknown as { axe: typeof axe }).axe.run({ rules }) as Promise<AxeResults>,
    RULES,
  );
  return violations.flatMap(({ help, nodes }) =>
    nodes.filter((node) => !isFixedInk(node)).map(({ html }) => `${help}: ${html}`),
  );
}

const isFixedInk = ({ any }: NodeResult) => any[0]?.data?.fgColor in FIXED_INKS;
