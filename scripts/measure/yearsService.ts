/** The service of `years.ts`, on its database. */
import { createHash } from 'node:crypto';

import { startService } from '@/backend/service';

import { reportUsage, SECRET, VEHICLES } from './people';

async function main([, , url]: string[]) {
  const { world, apiUrl } = await startService({
    port: 0,
    database: { url, folder: '' },
    jwtSecret: SECRET,
    sim: true,
    simVehicles: VEHICLES,
  });
  const { ledger, rides } = world;
  // Sorted, so that the digest doesn't depend on the order in which balances were loaded. Equal
  // digests from two starts mean equal balances.
  const money = createHash('sha256').update(JSON.stringify(ledger.balances().sort())).digest('hex');
  reportUsage();
  // Sent only once the service has started, which ends the start time measured by the parent.
  process.send?.({ apiUrl, rides: rides.size, money });
}

void main(process.argv);
