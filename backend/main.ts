import { sites } from './desk/sites';
import { startService } from './service';
import { isDesk, settingsFrom } from './settings';

// Whoever read the output may be gone. Without this the next line would fail, and so would its report.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

async function main(): Promise<void> {
  const settings = settingsFrom(process.env);
  // On a developer's own machine nobody else reads the output.
  const isOwnMachine = settings.devLevers && !settings.publicOrigin;
  const service = await startService({
    ...settings,
    // Behind a proxy are people who are not at this machine.
    sites: settings.publicOrigin
      ? undefined
      : sites({ deskKey: settings.deskKey, isDesk: isDesk(settings) }),
    onMail({ email, code }) {
      if (isOwnMachine) console.info(`Code for ${email}: ${code}`);
    },
    onReplaced() {
      console.error('Another service has taken over the database. This one ends.');
      process.exit(1);
    },
  });
  console.info(`Kelto answers at ${service.apiUrl}`);
  if (!settings.seedPassword && !settings.database?.url) {
    console.info(`Password of the demo accounts, until the next start: ${service.seeds.password}`);
  }

  // The last net: one faulty call or message must not end the service for everybody.
  for (const fault of ['uncaughtException', 'unhandledRejection']) {
    process.on(fault, (error) => console.error(`${fault}:`, error));
  }
  let isEnding = false;
  const end = () => {
    if (isEnding) return;
    isEnding = true;
    void service.stop().then(
      () => process.exit(0),
      (error) => {
        console.error('The service did not end well:', error);
        process.exit(1);
      },
    );
  };
  // Not once: a second signal would end the process at once, with all that isn't written yet.
  process.on('SIGTERM', end);
  process.on('SIGINT', end);
}

main().catch((error: NodeJS.ErrnoException & { port?: number; address?: string }) => {
  const { code, port, address, message } = error;
  const advice: Record<string, string> = {
    EADDRINUSE: `Port ${port} is in use. Choose another one with PORT.`,
    EACCES: `Port ${port} is not allowed. Choose one above 1023 with PORT.`,
    EADDRNOTAVAIL: `${address} is no address of this machine. Choose another one with HOST.`,
    ENOTFOUND: 'HOST names no address of this machine.',
  };
  console.error(advice[code ?? ''] ?? message);
  process.exit(1);
});
