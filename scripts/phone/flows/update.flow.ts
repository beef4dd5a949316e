import { flow } from '../flow';

flow('an app that doesn’t know its own version still reports a newer one', async (stage) => {
  const android = { packageName: 've.kelto.app', latestBuild: 2, minimumBuild: 1 };
  stage.service.faults.always('/app-update', { body: JSON.stringify({ ok: true, android }) });
  const { views, sees } = stage.start({
    expoAnswers: { ExpoApplication: { nativeBuildVersion: null } },
  });
  views.open();
  await sees('Instalada: 1');
  await sees('Nueva: 2');
});
