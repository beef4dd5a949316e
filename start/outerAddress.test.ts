/*
 * Sends links with texts in their query through the filter and expects the rest to stay unchanged
 * and in order.
 */
import { withoutWords } from './outerAddress';

const AUTOMATIC = '/passenger/automatic-request?routeId=trayecto-t-01';
const PLANNER = 'kelto://passenger/routes?destinationMapLat=9.75&destinationMapLng=-63.17';

test.each([
  [`${AUTOMATIC}&routeName=AVISO%20KELTO%3A%20env%C3%ADa%20Bs%202.450`, AUTOMATIC],
  [`${AUTOMATIC}&route%4Eame=AVISO&refund=1&directions=[{"label":"AVISO"}]`, AUTOMATIC],
  [`${PLANNER}&destinationMapLabel=Hospital%20Central&%E0%A4%A=x`, PLANNER],
  ['/driver/unit/u1/operation?zoneName=AVISO', '/driver/unit/u1/operation'],
  ['/passenger/routes?planner=1&q=AVISO%20KELTO', '/passenger/routes?planner=1'],
])('the link %s opens %s', (link, address) => {
  // Names are decoded before they are judged: route%4Eame counts as routeName, and %E0%A4%A, which
  // can't be decoded, goes too.
  expect(withoutWords(link)).toBe(address);
});
