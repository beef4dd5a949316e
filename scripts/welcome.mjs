import { isDesk } from './settings.mjs';

const ACCOUNTS = [
  ['pasajera@example.com', 'passenger with a balance and a history'],
  ['conductor@example.com', 'driver with two units'],
  ['mixta@example.com', 'passenger and driver in one'],
  ['sinfoto@example.com', 'approved driver without a photo'],
  ['sinunidad@example.com', 'approved driver without units'],
  ['postulante@example.com', 'application that needs changes'],
];

export function welcome(settings, { isLive }) {
  const { PORT, SEED_PASSWORD, DESK_KEY } = settings;
  // If real people may use the town, only pages opened with the key may use the developer's calls.
  const key = !isDesk() && isOn(settings.DEV_LEVERS) ? `?desk=${DESK_KEY}` : '';
  const address = (name, page = '') => `http://${name}.localhost:${PORT}${page}${key && `/${key}`}`;
  const { PUBLIC_ORIGIN, DATABASE_URL } = process.env;
  const pages = PUBLIC_ORIGIN
    ? `  ${PUBLIC_ORIGIN}   the browser build, served by your proxy`
    : `  ${address('passenger')}   the phone app on a simulated phone
  ${address('driver')}      the same app on a second phone
  ${address('web')}         the browser build
  ${address('web', '/_desk/control')}   the browser build next to its controls

Safari can’t open these addresses before macOS 26. Use Chrome, Edge or Firefox there.`;
  const hasDemoAccounts = SEED_PASSWORD || !DATABASE_URL;
  return `
Kelto is ready${isLive ? ' and picks up your changes' : ''}. Press Ctrl+C to stop it.

${pages}

${isDesk() ? DESK_MAIL : whatIsOn(settings)}
${hasDemoAccounts ? accounts(SEED_PASSWORD) : ''}`;
}

const accounts = (password) => `
Accounts, all with ${password ? `the password "${password}"` : 'the password shown above'}:

${ACCOUNTS.map(([email, shows]) => `  ${email.padEnd(24)} ${shows}`).join('\n')}
`;

const DESK_MAIL = 'No e-mails are sent. Their codes appear next to the phones, and here.';

const isOn = (setting) => /^(1|true|on|yes)$/i.test(setting);

function whatIsOn({ DEV_LEVERS, SIM, SEED_PASSWORD }) {
  const word = (setting) => (isOn(setting) ? 'ON' : 'off');
  // Behind a proxy, the service doesn't offer the developer's calls at all.
  const levers = process.env.PUBLIC_ORIGIN
    ? ''
    : `
  DEV_LEVERS      ${word(DEV_LEVERS).padEnd(3)}   anybody with the address above can read e-mailed codes and empty the town`;
  return `With a database server, a proxy or an open HOST, this may be a town for real people. These settings are meant
for trying it out, and are only on if you set them:
${levers}
  SIM             ${word(SIM).padEnd(3)}   simulated vehicles, people and bank transfers
  SEED_PASSWORD   ${SEED_PASSWORD ? 'ON ' : 'off'}   demo accounts with a known password`;
}
