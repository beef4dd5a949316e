import { Clock } from '../clock';
import { MailedCodes } from './mailedCodes';
import { Outbox } from './outbox';
import { hashPassword, knowsPassword } from './passwords';

const email = 'nueva@example.com';
const owner = { email, caller: '10.0.0.1' };
const stranger = { email, caller: '10.0.0.2' };

let outbox: Outbox;
let clock: Clock;
let codes: MailedCodes<string>;
beforeEach(() => {
  outbox = new Outbox();
  clock = new Clock();
  codes = new MailedCodes('REGISTRATION', clock, outbox);
});
const wrong = () => (outbox.mails.some(({ code }) => code === '000000') ? '000001' : '000000');
const guess = (caller: string, times: number) => {
  for (let time = 0; time < times; time += 1) {
    expect(() => codes.redeem({ email, caller }, wrong())).toThrow();
  }
};

test.each([0, 1])(
  'with code %d, the owner confirms their own registration, not a stranger’s for the same address',
  (index) => {
    codes.send(owner, 'owner');
    codes.send(stranger, 'stranger');
    expect(codes.redeem(owner, outbox.mails[index]?.code ?? '')).toMatchObject({
      purpose: 'owner',
      isOwn: true,
    });
  },
);

test.each([
  ['the same phone', 'corrected', { key: 'hers' }],
  ['the same network', 'first', {}],
])('with two requests from %s, the first mail’s code confirms the %s one', (_, expected, keys) => {
  codes.send({ ...owner, ...keys }, 'first');
  codes.send({ ...owner, ...keys }, 'corrected');
  const code = outbox.mails[0]?.code ?? '';
  expect(codes.redeem({ ...owner, ...keys }, code).purpose).toBe(expected);
});

test('a stranger’s wrong codes lock out only the stranger, until there are too many', () => {
  codes.send(owner, 'owner');
  guess(stranger.caller, 10);
  const code = outbox.mails[0]?.code ?? '';
  expect(() => codes.redeem(stranger, code)).toThrow('demasiados intentos');
  guess('10.0.0.3', 10);
  const withKey = { ...stranger, key: 'new' };
  codes.send(withKey, 'stranger');
  for (let time = 0; time < 10; time += 1) {
    expect(() => codes.redeem(withKey, wrong())).toThrow('demasiados intentos');
  }
  expect(codes.redeem(owner, code).purpose).toBe('owner');

  codes.send(owner, 'owner');
  for (const caller of ['10.0.0.4', '10.0.0.5', '10.0.0.6']) guess(caller, 10);
  expect(() => codes.redeem(owner, outbox.mails.at(-1)?.code ?? '')).toThrow('Espera 60 min');
});

test('a single stranger can’t lock the owner out, however long they keep trying', async () => {
  for (let round = 0; round < 4; round += 1) {
    await clock.advance(15 * 60_000);
    codes.send(stranger, 'stranger');
    guess(stranger.caller, 10);
  }
  codes.send(owner, 'owner');
  expect(codes.redeem(owner, outbox.mails.at(-1)?.code ?? '').purpose).toBe('owner');
});

test('a caller can’t go on guessing at one address after another', () => {
  const many = Array.from({ length: 101 }, (_, index) => `${index}@example.com`);
  for (const each of many) codes.send({ email: each, caller: owner.caller }, each);
  const guessAt = (each: string) => codes.redeem({ email: each, caller: stranger.caller }, wrong());
  for (const each of many.slice(1)) expect(() => guessAt(each)).toThrow('Revísalo');
  expect(() => guessAt(many[0]!)).toThrow('demasiados intentos');
  const { email: first, code } = outbox.mails.at(-1)!;
  expect(codes.redeem({ email: first, caller: owner.caller }, code).purpose).toBe(first);

  // A newcomer in the same network isn't locked out, since their phone shows its own key.
  const newcomer = { ...stranger, key: 'hers' };
  codes.send(newcomer, 'newcomer');
  const mailed = outbox.mails.at(-1)!.code;
  expect(() => codes.redeem({ ...newcomer, key: 'other' }, mailed)).toThrow('demasiados intentos');
  expect(codes.redeem(newcomer, mailed).purpose).toBe('newcomer');
});

test('only the last 100 mails are kept, so that they don’t fill the memory', () => {
  for (let time = 0; time < 110; time += 1) codes.send({ ...owner, email: `${time}@a.ve` }, 'x');
  expect(outbox.mails).toHaveLength(100);
});

test('a sign-in that began before the password changed fails', async () => {
  const account = { passwordHash: await hashPassword('vieja') };
  const answer = knowsPassword(account, 'vieja');
  account.passwordHash = 'nueva';
  expect(await answer).toBe(false);
});
