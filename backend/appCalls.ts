import { PUBLIC } from './accounts/guard';
import type { Api } from './http/server';

// The app compares `packageName` with its own before it offers a newer build. Raise `latestBuild`
// only once the store has that build, since the app sends people there.
const RELEASE = {
  ok: true,
  android: { packageName: 've.kelto.app', latestBuild: 1, minimumBuild: 1, forceUpdate: false },
};

export function appCalls(api: Api): void {
  // The only data in JSON that isn't wrapped in `{ ok, data }`.
  api.get('/app-update', PUBLIC, async (_, reply) =>
    reply.type('application/json; charset=utf-8').send(JSON.stringify(RELEASE)),
  );
}
