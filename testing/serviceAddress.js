// Modules read the service's address when they are loaded, so it must be known before the first
// import. Each test process has its own port, since several may run at once.
const port = 20_000 + (process.pid % 12_000);
process.env.EXPO_PUBLIC_API_URL = `http://127.0.0.1:${port}/api/v1`;
process.env.EXPO_PUBLIC_PUSH_PROJECT_ID = 'kelto-tests';
