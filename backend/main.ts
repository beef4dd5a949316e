import { sites } from './desk/sites';
import { startService } from './service';
import { settingsFrom } from './settings';

// Ignore write errors. Once the terminal is closed, writing fails, and reporting that would fail,
// too.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

async function main(): Promise<void> {
  const settings = settingsFrom(process.env);
  // Codes may only be printed on a developer's own machine, where nobody else reads the output.
  const isOwnMachine = settings.devLevers && !settings.publicOrigin;
  const service = await startService({
    ...settings,
    // The pages with the simulated phones are for people at this machine. Behind a proxy, everybody
    // could open them.
    sites: settings.publicOrigin ? undefined : sites(settings),
    onMail({ email, code }) {
      if (isOwnMachine) console.info(`Code for ${email}: ${code}`);
    },
    onReplaced() {
      console.error('Another service has taken over the database, so this one stops.');
      process.exit(1);
    },
  });
  console.info(`The service is running at ${service.apiUrl}`);
  if (!settings.seedPassword && !settings.database?.url) {
    console.info(`Password of the demo accounts until the next start: ${service.seeds.password}`);
  }

  // An error in one call or message must not end the service for everybody.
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
        console.error('The service failed while stopping:', error);
        process.exit(1);
      },
    );
  };
  // Use `on`, not `once`. Otherwise, a second signal would end the process at once, and lose
  // changes that aren't saved yet.
  process.on('SIGTERM', end);
  process.on('SIGINT', end);
}

main().catch((error: NodeJS.ErrnoException & { port?: number; address?: string }) => {
  const { code, port, address, message } = error;
  const advice: Record<string, string> = {
    EADDRINUSE: `Port ${port} is in use. Choose another port with PORT.`,
    EACCES: `Port ${port} isn’t allowed. Choose a port above 1023 with PORT.`,
    EADDRNOTAVAIL: `${address} isn’t an address of this machine. Choose another with HOST.`,
    ENOTFOUND: 'HOST isn’t an address of this machine.',
  };
  console.error(advice[code ?? ''] ?? message);
  process.exit(1);
});
