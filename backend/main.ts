import { sites } from './desk/sites';
import { startService } from './service';
import { settingsFrom } from './settings';

async function main(): Promise<void> {
  const settings = settingsFrom(process.env);
  const service = await startService({ ...settings, sites: sites() });
  console.info(`Kelto answers at ${service.apiUrl}`);
  if (!settings.seedPassword) {
    console.info(`Password of the demo accounts, until the next start: ${service.seeds.password}`);
  }

  // The last net: one faulty call or message must not end the service for everybody.
  for (const fault of ['uncaughtException', 'unhandledRejection']) {
    process.on(fault, (error) => console.error(`${fault}:`, error));
  }
  const end = () =>
    void service.stop().then(
      () => process.exit(0),
      (error) => {
        console.error('The service did not end well:', error);
        process.exit(1);
      },
    );
  process.once('SIGTERM', end);
  process.once('SIGINT', end);
}

main().catch((error: NodeJS.ErrnoException & { port?: number }) => {
  const isTaken = error.code === 'EADDRINUSE';
  console.error(
    isTaken ? `Port ${error.port} is in use. Choose another one with PORT.` : error.message,
  );
  process.exit(1);
});
