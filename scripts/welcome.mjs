const ACCOUNTS = [
  ['pasajera@example.com', 'passenger with a balance and a history'],
  ['conductor@example.com', 'driver with two units'],
  ['mixta@example.com', 'passenger and driver in one'],
  ['sinfoto@example.com', 'approved driver without a photo'],
  ['sinunidad@example.com', 'approved driver without units'],
  ['postulante@example.com', 'application that needs changes'],
];

export function welcome({ PORT, SEED_PASSWORD }, { isLive }) {
  const address = (name) => `http://${name}.localhost:${PORT}`;
  return `
Kelto is ready${isLive ? ' and follows your changes' : ''}. Ctrl+C ends it.

  ${address('passenger')}   the phone app on a simulated phone
  ${address('driver')}      the same app on a second phone
  ${address('web')}         the browser build
  ${address('web')}/_desk/control   the same beside its controls

No e-mail is sent: its codes appear beside the phones, and here.

Accounts, all with the password "${SEED_PASSWORD}":

${ACCOUNTS.map(([email, shows]) => `  ${email.padEnd(24)} ${shows}`).join('\n')}
`;
}
