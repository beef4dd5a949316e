import { Type } from '@sinclair/typebox';

import type { Clock } from '../clock';
import { Text, Word } from '../http/schemas';
import type { Api } from '../http/server';
import { newId } from '../ids';
import { ConsentFields } from '../legal/consent';
import type { LegalDocuments } from '../legal/documents';
import { badInput, notFound } from '../refusal';
import type { World } from '../world';
import { newAccount, sessionUser } from './account';
import type { Account } from './account';
import { DoneResets } from './doneResets';
import { PUBLIC } from './guard';
import { MailedCodes } from './mailedCodes';
import type { Outbox } from './outbox';
import { changePassword } from './passwordChange';
import { hashPassword } from './passwords';
import { cleanEmail, Email, Name, Password, Phone } from './personalFields';
import { giveAddressBack } from './personChange';
import type { Sessions } from './sessions';

const Key = Type.Optional(Type.String({ maxLength: 100 }));
const Registration = Type.Object({
  name: Name(3),
  email: Email,
  phone: Phone,
  password: Password(6),
  city: Text(2, 80, 'Escribe tu ciudad.'),
  referralCode: Type.Optional(Type.String({ maxLength: 40 })),
  legalConsent: ConsentFields,
  key: Key,
});
const Code = Type.String({ ...Word, problem: 'Escribe el código de seis dígitos.' });
const Verification = Type.Object({ email: Email, code: Code, key: Key });
const Forgotten = Type.Object({ email: Email });
const NewPassword = Type.Object({ email: Email, code: Code, password: Password(6) });

const REPEAT_MS = 5 * 60_000;
const HOUR_MS = 60 * 60_000;
/** A whole town may call from one address, and some people have forgotten their account. */
const MOST_TOLD = 100;

const WITHOUT_PASSWORD = {
  kind: 'WARNING',
  title: 'Crea tu contraseña',
  message:
    'Tu cuenta empezó sin contraseña, porque alguien más quiso registrarse con tu correo. Para crearla, cierra sesión, toca “¿Olvidaste tu contraseña?” y revisa también tus datos.',
} as const;

interface Parts {
  world: World;
  clock: Clock;
  sessions: Sessions;
  legal: LegalDocuments;
  outbox: Outbox;
}

export function registrationCalls(
  api: Api,
  { world, clock, sessions, legal, outbox }: Parts,
): void {
  const { accounts } = world;
  const registrations = new MailedCodes<Account>('REGISTRATION', clock, outbox);
  const resets = new MailedCodes<Account['id']>('PASSWORD_RESET', clock, outbox);

  /**
   * Leaves out an address that another account has only recently changed to: it belongs to whoever
   * confirms it with a code.
   */
  const unlessNew = (person: { email: string; phone?: string }) =>
    accounts.newlyWith(person.email) ? { phone: person.phone } : person;

  const register = { ...PUBLIC, schema: { body: Registration } };
  api.post('/auth/register/client', register, async ({ body, caller }) => {
    const { name, phone, city, password, referralCode = '', legalConsent } = body;
    const email = cleanEmail(body.email);
    const person = unlessNew({ email, phone });
    if (mayTell(person, caller)) accounts.refuseTaken(person);
    refuseUnknownCode(referralCode.trim().toUpperCase());
    const accepted = { PASSENGER_TERMS: legal.versionOf('PASSENGER_TERMS', legalConsent) };
    const account = newAccount({
      id: newId('account'),
      name: name.trim(),
      email,
      phone: phone.trim(),
      city: city.trim(),
      passwordHash: await hashPassword(password, caller),
      createdAt: clock.now(),
      referredBy: referralCode,
      accepted,
    });
    registrations.send({ email, caller, key: body.key }, account);
    return {};
  });

  /**
   * Whether to tell a caller now that somebody has an account. A stranger could otherwise find out
   * everybody's phone number. After too many times within an hour, people only read it once they
   * have entered their code.
   */
  function mayTell(person: { email?: string; phone?: string }, caller: string): boolean {
    const key = `told ${caller}`;
    if (!accounts.taken(person) || world.counts.endOf(key, MOST_TOLD) > 0) return false;
    world.counts.add(key, HOUR_MS);
    return true;
  }

  /**
   * Refuses an invitation code that doesn't exist. Otherwise, nobody would notice a typing mistake,
   * and the free ride that was promised for the invitation would never come.
   */
  function refuseUnknownCode(code: string): void {
    const isKnown = world.accountsWithCode(code).some(({ id }) => accounts.person(id));
    if (code && !isKnown) {
      throw badInput('No encontramos ese código de invitación. Revísalo, o deja el campo vacío.');
    }
  }

  /** The words "No pudimos" make the app show this refusal as a failure. */
  function refuseSecond(person: { email: string; phone?: string }): void {
    const taken = accounts.taken(unlessNew(person));
    if (taken)
      throw badInput(`No pudimos crear otra cuenta: ese ${taken} ya tiene una. Inicia sesión.`);
  }

  /**
   * The first refresh tokens of the accounts that were created in the last minutes, by the address,
   * code and key that confirmed them.
   */
  const newcomers = new Map<string, string>();
  const shown = (email: string, code: string, key: string) => `${email} ${code.trim()} ${key}`;

  const verify = { ...PUBLIC, schema: { body: Verification } };
  api.post('/auth/register/verify', verify, async ({ body, origin, caller }) => {
    const { code, key } = body;
    const email = cleanEmail(body.email);
    // The code was already accepted, and only the answer was lost. Nobody else knows the phone's
    // own key. The session stays the same, however often somebody repeats this.
    const first = key && newcomers.get(shown(email, code, key));
    const known = first && accounts.person(sessions.find(first)?.accountId ?? '');
    if (known && known.email === email) {
      return { ...sessions.renew(first), user: sessionUser(known, origin) };
    }
    if (mayTell(unlessNew({ email }), caller)) refuseSecond({ email });
    const { purpose: account, isOwn } = registrations.redeem({ email, caller, key }, code);
    refuseSecond(account); // another account may have got the same phone in the meantime
    const former = accounts.newlyWith(email);
    if (former) giveAddressBack(world, former);
    // If several people have registered this address, this may be a stranger's registration. The
    // stranger must not know the password.
    accounts.add({
      ...account,
      ...(!isOwn && { passwordHash: '' }),
    });
    if (!isOwn) world.raise({ type: 'service-notice', account, ...WITHOUT_PASSWORD });
    const tokens = sessions.begin(account.id);
    if (isOwn && key) {
      const repeat = shown(email, code, key);
      newcomers.set(repeat, tokens.refreshToken);
      clock.after(REPEAT_MS, () => newcomers.delete(repeat));
    }
    return { ...tokens, user: sessionUser(account, origin) };
  });

  // The answer doesn't tell whether the address has an account.
  const forgot = { ...PUBLIC, schema: { body: Forgotten } };
  api.post('/auth/forgot-password', forgot, async ({ body, caller }) => {
    const email = cleanEmail(body.email);
    const owner = accounts.toRecover(email);
    if (owner) resets.send({ email: owner.email, caller }, owner.account.id);
    return {};
  });

  const doneResets = new DoneResets(clock);
  const reset = { ...PUBLIC, schema: { body: NewPassword } };
  api.post('/auth/reset-password', reset, async ({ body, caller }) => {
    const email = cleanEmail(body.email);
    // Do what may fail or take time first, since a code works only once.
    const passwordHash = await hashPassword(body.password, caller);
    const known = await doneResets.find({ ...body, email }, caller);
    if (known) return { email: known.email };
    const address = accounts.toRecover(email)?.email ?? email;
    const account = accounts.person(resets.redeem({ email: address, caller }, body.code).purpose);
    // Somebody who can still read an address that the account had long ago has no right to the
    // account.
    if (!account || accounts.toRecover(address)?.account !== account) {
      throw notFound('Esta cuenta ya no existe.');
    }
    accounts.update(account, { email: address, formerEmail: null });
    changePassword({ world, sessions }, account, passwordHash);
    doneResets.add({ ...body, email }, account);
    // The address to which the code went, which may not be the one that was typed.
    return { email: address };
  });
}
