import { sites } from './desk/sites';
import { startService } from './service';
import { isDesk, settingsFrom } from './settings';

// When the terminal that read the output is gone, writing fails, and reporting that failure would fail, too.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

async function main(): Promise<void> {
  const settings = settingsFrom(process.env);
  // Only on a developer's own machine may codes stand in the output, since nobody else reads it.
  const isOwnMachine = settings.devLevers && !settings.publicOrigin;
  const service = await startService({
    ...settings,
    // The pages of the desk are for people at this machine; behind a proxy everybody could open them.
    sites: settings.publicOrigin
      ? undefined
      : sites({ deskKey: settings.deskKey, isDesk: isDesk(settings) }),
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

  // One faulty call or message must not end the service for everybody.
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
  // `on`, not `once`: a second signal would end the process at once, and lose what isn't written yet.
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
