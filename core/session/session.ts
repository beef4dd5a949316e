import { createStore } from 'zustand/vanilla';

import { setSessionExpiredHandler } from '@/core/api/client';
import { ApiError } from '@/core/api/errors';
import { signOutAtService } from '@/core/api/signOutAtService';
import { tell } from '@/core/api/tell';
import { stopPassengerPickupTracking } from '@/core/location/pickupTracking';
import { revokeWebPush } from '@/core/push/webPush';
import { PUSH_TOKEN_KEY, REFRESH_TOKEN_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { getStoredItem } from '@/core/storage/secureItems';
import { pause } from '@/core/tools/pause';
import { within } from '@/core/tools/within';
import { appState } from '@/device/app-state';
import { createListeners } from '@/device/listeners';
import type { SessionUser } from '@/domain/session';

import { isLegacyDriverOnly } from './accountRules';
import {
  authenticateBiometric,
  type BiometricCapability,
  fingerAccount,
  GENERIC,
  getBiometricCapability,
  isBiometricLoginEnabled,
  opensByFinger,
  setBiometricLoginEnabled,
  setFingerAccount,
} from './biometrics';
import { mustBeOffDuty, mustNotReplaceDriver } from './offDuty';
import {
  clearSession,
  clearUnlockedSession,
  fetchUser,
  hasTokens,
  migrateLegacyDriverSession,
  persistSession,
  restoreUser,
  type SignInAnswer,
  storedUser,
  storeUser,
} from './storedSession';

export interface BiometricState extends BiometricCapability {
  /** Whether this device signs in with biometrics. */
  enabled: boolean;
  /** True until the device has been asked for the first time. */
  checking: boolean;
}

export interface SessionState {
  user: SessionUser | null;
  /** True until the start has found out who is signed in. */
  loading: boolean;
  biometrics: BiometricState;
}

export interface SessionActions {
  signIn(emailOrPhone: string, password: string, role?: SessionUser['role']): Promise<void>;
  signInWithBiometrics(): Promise<void>;
  enableBiometricLogin(): Promise<void>;
  disableBiometricLogin(): Promise<void>;
  refreshBiometricState(): Promise<BiometricState>;
  register(body: object): Promise<unknown>;
  /** `key` was sent with the registration, and tells it from one that a stranger began for the same address. */
  verify(email: string, code: string, key?: string): Promise<void>;
  /**
   * Takes over what the service has answered about the account. An answer that comes when its account has
   * left is dropped: screens get this bound to the account that they show.
   */
  updateUser(patch: Partial<SessionUser>, accountId?: string): Promise<void>;
  lockApp(): Promise<void>;
  /**
   * With biometric login on this is a lock, unless the device is to forget the account. Rejects while the
   * account's unit is at work.
   */
  signOut(options?: { forgetDevice?: boolean }): Promise<void>;
  /**
   * Signs out by what ends the session at the service, such as a new password: the device forgets the account
   * too, and whoever asked for it isn't told that the session has expired. Rejects with the deed, which leaves
   * everything as it was.
   */
  signOutBy(deed: () => Promise<unknown>): Promise<void>;
}

const UNKNOWN_BIOMETRICS: BiometricState = {
  enabled: false,
  checking: true,
  available: false,
  enrolled: false,
  ...GENERIC,
};

const FAREWELL_MS = 3000;

const accountLeft = createListeners<void>();

/**
 * Calls back when what was kept in memory for the last account must go: the device forgets it, or
 * another account is about to take its place. The same account coming back after a lock finds it all.
 */
export const onAccountLeft = accountLeft.subscribe;

const sessionEnded = createListeners<void>();

/** Calls back when the service has ended the session of somebody who did not ask for it. */
export const onSessionEnded = sessionEnded.subscribe;

/** The signed-in account of the app, and the only place that changes it. */
export function createSession() {
  const store = createStore<SessionState>(() => ({
    user: null,
    loading: true,
    biometrics: UNKNOWN_BIOMETRICS,
  }));
  let lastAccount: string | null = null;
  /** The user's own deed ends the session just now; tells whether it was done. */
  let leaving: Promise<boolean> | null = null;
  /** Counts who comes and goes: an answer for the session before must not touch this one. */
  let entries = 0;

  function set(patch: Partial<SessionState>) {
    if (patch.user) {
      if (lastAccount && lastAccount !== patch.user.id) accountLeft.emit();
      lastAccount = patch.user.id;
    }
    store.setState(patch);
  }

  function enter(patch: Partial<SessionState>) {
    if ('user' in patch) entries += 1;
    set(patch);
  }

  const actions = sessionActions(store.getState, enter);

  /** Lets a deed that ends the session fail while the signed-in driver's unit is at work. */
  const offDuty =
    <Args extends unknown[]>(deed: (...args: Args) => Promise<void>) =>
    async (...args: Args) => {
      await mustBeOffDuty(store.getState().user);
      await deed(...args);
    };

  async function signOutBy(deed: () => Promise<unknown>) {
    const done = deed();
    leaving = done.then(
      () => true,
      () => false,
    );
    try {
      await done;
      await actions.signOut({ forgetDevice: true });
    } finally {
      leaving = null;
    }
  }

  /**
   * All pages of a browser share what is stored: on another one somebody may have signed out while this one slept,
   * or somebody else in. It would go on for the former account, and do everything as the new one.
   */
  async function followStore() {
    const { user } = store.getState();
    if (!user) return;
    const stored = await storedUser();
    // A store that can't be read says nothing about who has left.
    const isKept = stored ? stored.id === user.id : await hasTokens().catch(() => true);
    if (isKept || store.getState().user?.id !== user.id) return;
    enter({ user: null });
    if (!stored) {
      accountLeft.emit();
      return;
    }
    // First the former account's screens close.
    await pause(0);
    if (!store.getState().user) enter({ user: stored });
  }

  return {
    store,
    actions: {
      ...actions,
      verify: offDuty(actions.verify),
      signOut: offDuty(actions.signOut),
      signOutBy,
    },

    /** Finds out who is signed in, and listens to the end of the session. Returns the way to stop. */
    open() {
      let isOpen = true;
      setSessionExpiredHandler(async () => {
        const { user, loading } = store.getState();
        const wasExpected = !user && !loading;
        const ownDeed = leaving;
        await within(FAREWELL_MS, revokeWebPush(false)).catch(() => undefined);
        if (isOpen) enter({ user: null });
        // Somebody who opens a locked app hears from the unlock itself that the session is over.
        if (wasExpected) return;
        if (!ownDeed) sessionEnded.emit();
        // A deed that failed did not end the session: somebody else had, before it. Not awaited here,
        // since the deed's own call waits for this.
        else void ownDeed.then((wasDone) => !wasDone && sessionEnded.emit());
      });
      const own = entries;
      const isSame = () => isOpen && entries === own;
      const publish = (patch: Partial<SessionState>) => isOpen && set(patch);
      const remember = (accountId: string | null) => {
        lastAccount ??= accountId;
      };
      void restore(publish, isSame, remember).then((user) =>
        publish(isSame() ? { user, loading: false } : { loading: false }),
      );
      const stopLooking = appState.subscribe((activity) => {
        if (activity === 'active') void followStore();
      });
      return () => {
        isOpen = false;
        stopLooking();
        setSessionExpiredHandler(null);
      };
    },
  };
}

/** `remember` is told whose phone it was before the start, also when nobody gets in. */
async function restore(
  publish: (patch: Partial<SessionState>) => void,
  isSame: () => boolean,
  remember: (accountId: string | null) => void,
): Promise<SessionUser | null> {
  try {
    await migrateLegacyDriverSession();
    const biometrics = await readBiometricState();
    publish({ biometrics });
    // The finger locks whoever switched it on. Anybody else who signed in meanwhile comes back as usual.
    const last = await storedUser();
    const isLocked = biometrics.enabled && (await opensByFinger(last?.id));
    remember(last?.id ?? (isLocked ? await fingerAccount() : null));
    if (!isLocked) return await restoreUser((user) => publish({ user }), isSame);
    await clearUnlockedSession();
    return null;
  } catch {
    // The store failed on the way. Whoever locked the app must find it locked, so a flag that can't
    // be read counts as on.
    const locked = await isBiometricLoginEnabled().catch(() => true);
    return locked ? null : storedUser();
  }
}

async function readBiometricState(): Promise<BiometricState> {
  const [capability, enabled] = await Promise.all([
    getBiometricCapability(),
    isBiometricLoginEnabled(),
  ]);
  return { ...capability, enabled, checking: false };
}

function sessionActions(
  current: () => SessionState,
  set: (patch: Partial<SessionState>) => void,
): Omit<SessionActions, 'signOutBy'> {
  async function refreshBiometricState() {
    const biometrics = await readBiometricState();
    set({ biometrics });
    return biometrics;
  }

  /** Signs in with the service's answer. When that fails, nothing of it stays on the device. */
  async function open(answer: SignInAnswer, check?: (user: SessionUser) => void) {
    const former = await getStoredItem(REFRESH_TOKEN_KEY).catch(() => null);
    try {
      const account = await persistSession(answer);
      // The phone may still have held a session that waited for its owner's finger. This one has taken its place:
      // unless the service ends the former one, its notifications go on appearing here.
      if (former) forget({ refreshToken: former });
      check?.(account);
      // A switch for the finger that the phone can't read any more would count as on, and lock each start
      // from now on.
      await isBiometricLoginEnabled().catch(() => setBiometricLoginEnabled(false));
      set({ user: account });
    } catch (error) {
      await clearSession();
      set({ user: null });
      throw error;
    }
  }

  /**
   * Refuses an account that may not take this phone over. Only the service's answer says who signs in, so the
   * service has to forget the new session.
   */
  async function mustSuitPhone({ user: newcomer, ...tokens }: SignInAnswer) {
    const { user } = current();
    try {
      await (user ? mustBeOffDuty(user) : mustNotReplaceDriver(newcomer?.id));
    } catch (error) {
      forget(tokens);
      throw error;
    }
  }

  const forget = ({ token, refreshToken }: SignInAnswer) =>
    void signOutAtService({
      token: token ?? null,
      refreshToken: refreshToken ?? null,
      pushToken: null,
    });

  async function lock() {
    await clearUnlockedSession();
    set({ user: null });
  }

  /** Ends the session: nothing of the account stays here or at the service. */
  async function leave() {
    const [token, refreshToken, pushToken] = await Promise.all(
      [TOKEN_KEY, REFRESH_TOKEN_KEY, PUSH_TOKEN_KEY].map(getStoredItem),
    );
    void signOutAtService({
      token: token ?? null,
      refreshToken: refreshToken ?? null,
      pushToken: pushToken ?? null,
    });
    await clearSession();
  }

  const stopPickupTracking = () => stopPassengerPickupTracking().catch(() => undefined);
  // Nobody waits for a dead connection in order to leave.
  const unbindBrowser = () => within(FAREWELL_MS, revokeWebPush(true)).catch(() => undefined);

  return {
    refreshBiometricState,

    async signIn(emailOrPhone: string, password: string, role: SessionUser['role'] = 'CLIENT') {
      const body = { emailOrPhone: emailOrPhone.trim(), password, role };
      const answer = await tell<SignInAnswer>('/auth/login', body, { once: true });
      const { user } = current();
      if (user && user.id === answer.user?.id) {
        // A call had failed on the way from the form. The session goes on: by it the service knows the phone in
        // the vehicle.
        forget(answer);
        return;
      }
      const isRefused = (account?: SessionUser) => role === 'CLIENT' && isLegacyDriverOnly(account);
      // An account that is refused leaves no session on the phone, not even its own.
      await mustSuitPhone(isRefused(answer.user) ? { ...answer, user: undefined } : answer);
      await open(answer, (account) => {
        if (isRefused(account)) {
          throw new Error(
            'Esta cuenta antigua pertenece solo a conductores. Para usar ambas modalidades necesitamos vincularla con tu cuenta pasajero.',
          );
        }
      });
    },

    async signInWithBiometrics() {
      const state = await refreshBiometricState();
      if (!state.enabled) {
        throw new Error('Activa primero el ingreso biométrico desde Seguridad.');
      }
      if (!state.available) throw new Error(state.reason ?? 'La biometría no está disponible.');
      const isOwn = await opensByFinger((await storedUser())?.id);
      if (!isOwn || !(await getStoredItem(REFRESH_TOKEN_KEY))) {
        throw new Error(
          'Necesitamos verificar tu cuenta nuevamente. Entra con tu contraseña una vez; tu biometría seguirá activada.',
        );
      }
      await authenticateBiometric('Entrar a Kelto');
      try {
        const user = await fetchUser();
        await setFingerAccount(user.id);
        set({ user });
      } catch (error) {
        if (error instanceof ApiError && (error.status === 401 || error.status === 403)) {
          throw new Error(
            'La sesión de KELTO necesita una nueva verificación de contraseña. La biometría sigue activada en este teléfono.',
            { cause: error },
          );
        }
        throw error;
      }
    },

    async enableBiometricLogin() {
      const capability = await getBiometricCapability();
      if (!capability.available) {
        throw new Error(capability.reason ?? 'La biometría no está disponible.');
      }
      if (!(await getStoredItem(REFRESH_TOKEN_KEY))) {
        throw new Error('Inicia sesión manualmente antes de activar la biometría.');
      }
      await authenticateBiometric(`Activar ${capability.label}`);
      const { user } = current();
      if (user) await setFingerAccount(user.id);
      await setBiometricLoginEnabled(true);
      set({ biometrics: { ...capability, enabled: true, checking: false } });
    },

    async disableBiometricLogin() {
      await setBiometricLoginEnabled(false);
      await refreshBiometricState();
    },

    register: (body: object) => tell('/auth/register/client', body, { once: true }),

    async verify(email: string, code: string, key?: string) {
      if (!current().user) await mustNotReplaceDriver();
      const body = { email, code, key };
      const answer = await tell<SignInAnswer>('/auth/register/verify', body, { once: true });
      await open(answer);
    },

    async updateUser(patch: Partial<SessionUser>, accountId = current().user?.id) {
      const { user } = current();
      const isOfAnother = patch.id !== undefined && patch.id !== user?.id;
      if (!user || user.id !== accountId || isOfAnother) return;
      const changed = await storeUser({ ...user, ...patch, role: patch.role ?? user.role });
      if (current().user?.id === accountId) set({ user: changed });
    },

    async lockApp() {
      await unbindBrowser();
      if (!(await isBiometricLoginEnabled())) {
        throw new Error('Activa primero el ingreso biométrico para bloquear Kelto.');
      }
      const opensAgain = await opensByFinger(current().user?.id);
      if (!opensAgain) await mustBeOffDuty(current().user);
      await stopPickupTracking();
      if (!opensAgain) await leave();
      await lock();
    },

    async signOut({ forgetDevice = false }: { forgetDevice?: boolean } = {}) {
      await unbindBrowser();
      await stopPickupTracking();
      const isLocked = !forgetDevice && (await isBiometricLoginEnabled());
      if (isLocked && (await opensByFinger(current().user?.id))) {
        await lock();
        return;
      }
      await leave();
      // The finger's switch stays on when it belongs to another account.
      if (!isLocked) await setBiometricLoginEnabled(false);
      await refreshBiometricState();
      set({ user: null });
      accountLeft.emit();
    },
  };
}
