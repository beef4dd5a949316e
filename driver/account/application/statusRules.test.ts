import type { KnownApplication } from '../knownApplication';
import { nextStep, pictureHeight, progressOf, shownStatus } from './statusRules';

const userWith = (status?: string) => ({
  id: 'ana',
  role: 'CLIENT' as const,
  status: 'ACTIVE',
  driverApplication: { status },
});

test.each<[object | undefined, string | undefined, string, string | undefined, string]>([
  // the answer, what the account says, and what is shown
  [{ status: 'submitted' }, undefined, 'SUBMITTED', undefined, '2 de 3'],
  [{ status: 'OTRO' }, undefined, 'NOT_STARTED', 'Completar postulación', '1 de 3'],
  [{ status: 'DRAFT' }, undefined, 'DRAFT', 'Continuar postulación', '1 de 3'],
  [undefined, 'UNDER_REVIEW', 'UNDER_REVIEW', undefined, '2 de 3'],
  [undefined, undefined, 'UNKNOWN', undefined, '1 de 3'],
  [
    { approved: true, status: 'CHANGES_REQUIRED' },
    undefined,
    'APPROVED',
    'Comenzar a conducir',
    '3 de 3',
  ],
  [
    { driverProfile: { approved: true }, status: 'UNDER_REVIEW' },
    undefined,
    'APPROVED',
    'Comenzar a conducir',
    '3 de 3',
  ],
  [
    { status: 'CHANGES_REQUIRED', canResubmit: false },
    undefined,
    'CHANGES_REQUIRED',
    'Corregir postulación',
    '2 de 3',
  ],
  [
    { status: 'REJECTED', canResubmit: false, application: { allowResubmit: false } },
    undefined,
    'REJECTED',
    undefined,
    '3 de 3',
  ],
])(
  'the answer %j with the account status %s shows %s',
  (answer, known, status, action, counter) => {
    const application = answer as KnownApplication | undefined;
    const shown = shownStatus(application, userWith(known), !answer);
    expect(shown).toBe(status);
    expect(nextStep(shown, application)?.label).toBe(action);
    expect(progressOf(shown).counter).toBe(counter);
  },
);

test.each([
  [400, 900, 216],
  [400, 1000, 218],
  [400, 720, 142],
  [1000, 800, 142],
])('in a window of %i by %i the picture is %i high', (width, height, expected) => {
  expect(pictureHeight({ width, height })).toBe(expected);
});
