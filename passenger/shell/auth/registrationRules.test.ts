import { EMPTY_REGISTRATION, invitationCode, registrationErrors } from './registrationRules';

const GOOD = {
  ...EMPTY_REGISTRATION,
  name: ' Ana ',
  email: ' Ana@Example.com ',
  phone: '0414-555-77-88',
  password: 'secreta',
  confirmPassword: 'secreta',
  city: 'Maturín',
};

test.each([
  ['valid data', {}, []],
  ['a name of two letters', { name: ' Li ' }, ['name']],
  ['a space in the e-mail address', { email: 'ana perez@example.com' }, ['email']],
  ['no dot in the e-mail address', { email: 'ana@example' }, ['email']],
  ['a phone number of six digits', { phone: '(041) 4-55 ext.' }, ['phone']],
  [
    'a short password that is repeated wrongly',
    { password: 'corta' },
    ['password', 'confirmPassword'],
  ],
  ['a city of one letter', { city: ' M ' }, ['city']],
  ['a city of 81 letters', { city: 'M'.repeat(81) }, ['city']],
])('a form with %s reports exactly the fields that are wrong', (_name, change, wrong) => {
  expect(Object.keys(registrationErrors({ ...GOOD, ...change }))).toEqual(wrong);
});

test('an invitation code has plain letters and digits only', () => {
  expect(invitationCode('ab-1 ñé2')).toBe('AB12');
});
