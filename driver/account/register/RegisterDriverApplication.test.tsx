import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { APPLICATION_DRAFT_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { pause } from '@/core/tools/pause';
import { appStateControls } from '@/device/app-state/index.simulated';
import { backButtonControls } from '@/device/back-button/index.simulated';
import { motionControls } from '@/device/motion/index.simulated';
import { pictures } from '@/device/pictures';
import { picturesControls } from '@/device/pictures/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { RegisterDriverApplication } from './RegisterDriverApplication';

const service = serviceInTests();
beforeEach(() => motionControls.setReduced(true));

const APPLICANT = 'postulante@example.com';
const applicant = () => service.world.accounts.find(APPLICANT)!;
const draft = () => getStoredItem(APPLICATION_DRAFT_KEY);
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));

async function openForm() {
  const page = await openScreen('register', RegisterDriverApplication, {
    as: APPLICANT,
    neighbours: ['application', 'home', 'login'],
  });
  await screen.findByText('CORREGIR POSTULACIÓN');
  return page;
}

/** The demo applicant's form is already filled in. */
async function openReview() {
  const page = await openForm();
  for (let step = 0; step < 4; step += 1) press('Continuar');
  await screen.findByText('Revisa tu postulación');
  return page;
}

/** Accepts the terms with the checkbox and the button of the dialog. */
async function acceptTerms() {
  fireEvent.press(await screen.findByRole('checkbox'));
  press('Aceptar y continuar');
  await screen.findByText('Aceptados y registrados en Kelto');
}

test('a correction needs accepted terms, and arrives although the response is lost', async () => {
  const { leadsTo } = await openReview();
  press('Reenviar postulación');
  await screen.findByText(/^Primero lee y acepta/);
  expect(applicant().application?.status).toBe('CHANGES_REQUIRED');

  await acceptTerms();
  service.faults.next('/driver/application', {}); // the form first checks whether it has arrived
  service.faults.next('/driver/application', { lostAnswer: true });
  press('Reenviar postulación');
  appStateControls.set('background');
  await leadsTo('/application');
  expect(applicant().application?.status).toBe('SUBMITTED');
  expect(await draft()).toBeNull();
});

test('if no answer comes, the form stays open, and the next try finds that the application arrived', async () => {
  const { leadsTo, path } = await openReview();
  press('Leer y aceptar términos de conductor');
  await acceptTerms();
  service.faults.next('/driver/application', {});
  service.faults.next('/driver/application', { lostAnswer: true });
  service.faults.next('/driver/application', { status: 503 });
  press('Reenviar postulación');
  await screen.findByText(/^No pudimos conectar/);
  expect(path()).toBe('/register');
  const sent = applicant().application;
  press('Reenviar postulación');
  await leadsTo('/application');
  expect(applicant().application).toBe(sent);
});

test('a correction can’t be sent while a photo is still being shrunk', async () => {
  await openForm();
  press('Continuar');
  const small = await pictures.wholeJpeg('file:///front.jpg', { width: 640, quality: 1 });
  let isSmall = (_picture: typeof small) => {};
  jest
    .spyOn(pictures, 'wholeJpeg')
    .mockReturnValueOnce(new Promise((resolve) => (isSmall = resolve)));
  picturesControls.setChosen('file:///front.jpg');
  press('Frontal. Cambiar foto');
  await waitFor(() => expect(pictures.wholeJpeg).toHaveBeenCalled());
  // The right photo is chosen after it, and is ready at once.
  picturesControls.setChosen('file:///right.jpg');
  press('Frontal. Cambiar foto');
  const right = ['file:///right.jpg', expect.anything()];
  await waitFor(() => expect(pictures.wholeJpeg).toHaveBeenLastCalledWith(...right));
  for (let step = 1; step < 4; step += 1) press('Continuar');
  const button = () => screen.getByRole('button', { name: 'Reenviar postulación' });
  expect(button()).toBeDisabled();
  await act(async () => isSmall(small));
  expect(button()).toBeEnabled();
  for (let step = 4; step > 1; step -= 1) press('Atrás');
  expect(JSON.stringify(screen.toJSON())).toContain('right.jpg');
});

test('an applicant who was approved in the meantime goes to the home', async () => {
  const { leadsTo } = await openReview();
  const { driver } = service.world.accounts.find('mixta@example.com')!;
  service.world.accounts.update(applicant(), { driver });
  press('Reenviar postulación');
  await leadsTo('/home');
});

test('the phone’s back button goes back one step, and a refused photo permission is explained', async () => {
  const { path, leadsTo } = await openForm();
  // As the status screen opens it.
  act(() => router.replace('/application'));
  act(() => router.push('/register'));
  await screen.findByText('CORREGIR POSTULACIÓN');
  press('Continuar');
  picturesControls.setPermission('library', 'blocked');
  press('Frontal. Cambiar foto');
  await screen.findByText(/^Permite acceso a tus fotos/);
  picturesControls.setPermission('library', 'granted');
  picturesControls.setChosen(null);
  press('Frontal. Cambiar foto');
  await waitFor(() => expect(screen.queryByText(/^Permite acceso/)).not.toBeOnTheScreen());

  act(() => void backButtonControls.press());
  await screen.findByText('Tu cuenta Kelto');
  expect(path()).toBe('/register');
  act(() => void backButtonControls.press());
  await leadsTo('/application');
  expect(router.canGoBack()).toBe(false);
});

test('payouts go to the applicant’s own document, unless another holder was entered', async () => {
  const { application } = applicant();
  const { personal, payout } = application!;
  const none = { documentId: '' };
  service.world.accounts.update(applicant(), {
    application: {
      ...application!,
      personal: { ...personal, ...none },
      payout: { ...payout, ...none },
    },
  });
  await openForm();
  const write = (field: string, text: string) =>
    fireEvent.changeText(screen.getByPlaceholderText(field), text);
  write('Documento de identidad', 'V-12345678');
  const steps = (name: string) => {
    for (let step = 0; step < 3; step += 1) press(name);
  };
  steps('Continuar');
  expect(screen.getByPlaceholderText('Documento del titular')).toHaveProp('value', 'V-12345678');

  steps('Atrás');
  write('Documento de identidad', 'V-12345679');
  steps('Continuar');
  expect(screen.getByPlaceholderText('Documento del titular')).toHaveProp('value', 'V-12345679');

  write('Documento del titular', 'V-87654321');
  steps('Atrás');
  write('Documento de identidad', 'V-12345678');
  steps('Continuar');
  expect(screen.getByPlaceholderText('Documento del titular')).toHaveProp('value', 'V-87654321');
});

test('empty payout details are filled with the applicant’s own, in the review and when sent', async () => {
  const { leadsTo } = await openForm();
  for (let step = 0; step < 3; step += 1) press('Continuar');
  for (const field of ['Teléfono Pago Móvil', 'Documento del titular', 'Titular']) {
    fireEvent.changeText(screen.getByPlaceholderText(field), ' ');
  }
  press('Continuar');
  const { name, phone } = applicant();
  await screen.findByText(phone, { exact: false });
  press('Leer y aceptar términos de conductor');
  await acceptTerms();
  press('Reenviar postulación');
  await leadsTo('/application');
  const { payout, personal } = applicant().application!;
  expect(payout).toMatchObject({ phone, documentId: personal.documentId, holderName: name });
});

test.each([
  ['SUBMITTED', '/application'],
  ['APPROVED', '/home'],
])('an application that is %s leads to %s instead of the form', async (status, place) => {
  service.faults.next('/driver/application', { body: JSON.stringify({ data: { status } }) });
  const { leadsTo } = await openScreen('register', RegisterDriverApplication, {
    as: APPLICANT,
    neighbours: ['application', 'home'],
  });
  await leadsTo(place);
});

test('the form is restored after the system has ended the app while the gallery was open', async () => {
  await openForm();
  const field = () => screen.getByPlaceholderText('Documento de identidad');
  fireEvent.changeText(field(), 'V-12345678');
  press('Continuar');
  const isSeen = (picture: string) =>
    waitFor(() => expect(JSON.stringify(screen.toJSON())).toContain(picture));
  picturesControls.setChosen('file:///front.jpg');
  press('Frontal. Cambiar foto');
  await isSeen('front.jpg');
  picturesControls.endAppBehind();
  picturesControls.setChosen('file:///back.jpg');
  press('Posterior. Cambiar foto');
  await waitFor(async () => expect(await draft()).toContain('V-12345678'));
  screen.unmount();

  await openForm();
  await isSeen('front.jpg');
  await isSeen('back.jpg');
  press('Atrás');
  expect(field()).toHaveProp('value', 'V-12345678');
  expect(await draft()).toBeNull();
});

test('a new photo that was lost while the gallery was open must be chosen again', async () => {
  await openForm();
  press('Continuar');
  picturesControls.endAppBehind();
  picturesControls.setChosen(null);
  press('Frontal. Cambiar foto');
  await waitFor(async () => expect(await draft()).toContain('"kind":"LICENSE_FRONT"'));
  screen.unmount();

  await openForm();
  screen.getByRole('button', { name: 'Frontal. Agregar foto' });
  screen.getByRole('button', { name: 'Posterior. Cambiar foto' });
  press('Continuar');
  await screen.findByText('Adjunta ambas caras de tu licencia.');
});

describe('while the applicant takes the photos with the camera', () => {
  const PENDING = 'Pendientes · Lee y acepta para continuar';
  const field = () => screen.getByPlaceholderText('Documento de identidad');
  const change = () => fireEvent.changeText(field(), 'V-12345678');

  /** The system ends the app in the background. */
  async function endApp() {
    appStateControls.set('background');
    await waitFor(async () => expect(await draft()).toContain('V-12345678'));
    screen.unmount();
    appStateControls.set('active');
  }

  test('the form is kept, although the system ends the app', async () => {
    await openForm();
    change();
    for (let step = 0; step < 4; step += 1) press('Continuar');
    await screen.findByText(PENDING);
    await endApp();

    await openForm();
    press('Continuar');
    await screen.findByText(PENDING);
    for (let step = 0; step < 4; step += 1) press('Atrás');
    expect(field()).toHaveProp('value', 'V-12345678');
  });

  test('a browser keeps no photos, and asks for the new ones again before it sends the form', async () => {
    await openForm();
    change();
    press('Continuar');
    picturesControls.setChosen('blob:front');
    press('Frontal. Cambiar foto');
    await waitFor(() => expect(JSON.stringify(screen.toJSON())).toContain('blob:front'));
    press('Continuar');
    press('Continuar');
    await endApp();

    // It may end the page again before they do so.
    await openForm();
    await endApp();

    await openForm();
    press('Continuar');
    await screen.findByText(PENDING);
    press('Reenviar postulación');
    await screen.findByText('Adjunta ambas caras de tu licencia.');
  });

  test('a draft is ignored once the application was sent from another phone', async () => {
    await openForm();
    change();
    await endApp();
    const { application } = applicant();
    const rejected = { ...application!, status: 'REJECTED', allowResubmit: true } as const;
    service.world.accounts.update(applicant(), { application: rejected });
    await openForm();
    expect(field()).not.toHaveProp('value', 'V-12345678');
    expect(await draft()).toBeNull();
  });

  test('nothing stays stored if they come back before it was', async () => {
    await openForm();
    appStateControls.set('background');
    appStateControls.set('active');
    await pause(50);
    expect(await draft()).toBeNull();
  });
});

test('a damaged draft doesn’t keep the form from opening', async () => {
  await setStoredItem(APPLICATION_DRAFT_KEY, '{"accountId":"cuenta-');
  await openForm();
});
