import { createStore } from 'zustand/vanilla';

import { setSessionExpiredHandler } from '@/core/api/client';
import { ApiError } from '@/core/api/errors';
import { signOutAtService } from '@/core/api/signOutAtService';
import { tell } from '@/core/api/tell';
import { stopPassengerPickupTracking } from '@/core/location/pickupTracking';
import { revokeWebPush } from '@/core/push/webPush';
import { changeSession } from '@/core/storage/changeSession';
import {
  APPLICATION_DRAFT_KEY,
  PENDING_REGISTRATION_KEY,
  PUSH_TOKEN_KEY,
  REFRESH_TOKEN_KEY,
  TOKEN_KEY,
} from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem } from '@/core/storage/secureItems';
import { pause } from '@/core/tools/pause';
import { within } from '@/core/tools/within';
import { appState } from '@/device/app-state';
import { createListeners } from '@/device/listeners';
import type { SessionUser } from '@/domain/session';

import { isLegacyDriverOnly } from './accountRules';
import {
  authenticateBiometric,
  type BiometricState,
  fingerAccount,
  getBiometricCapability,
  isBiometricLoginEnabled,
  opensByFinger,
  readBiometricState,
  setBiometricLoginEnabled,
  setFingerAccount,
  UNKNOWN_BIOMETRICS,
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

export interface SessionState {
  user: SessionUser | null;
  /** True until the app has found out who is signed in. */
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
  /**
   * `key` was sent with the registration. It tells this registration from one that a stranger
   * started with the same address.
   */
  verify(email: string, code: string, key?: string): Promise<void>;
  /**
   * Updates the user with the service's answer about their account. Does nothing if that account
   * has left in the meantime: `useAuth` passes on the account that the screen shows.
   */
  updateUser(patch: Partial<SessionUser>, accountId?: string): Promise<void>;
  lockApp(): Promise<void>;
  /**
   * If biometrics open this account, it is only locked, unless `forgetDevice` is set. Rejects while
   * the account's unit is at work.
   */
  signOut(options?: { forgetDevice?: boolean }): Promise<void>;
  /**
   * Signs out with an action that ends the session at the service, such as a new password. The
   * device forgets the account, and no message says that the session has expired. If the action
   * fails, this rejects and doesn't sign out.
   */
  signOutBy(action: () => Promise<unknown>): Promise<void>;
}

const FAREWELL_MS = 3000;

const accountLeft = createListeners<void>();

/**
 * Calls the listener when everything that is kept in memory for the last account must be deleted,
 * because the device forgets that account or another one is about to take its place. If the same
 * account returns after a lock, its data is still there.
 */
export const onAccountLeft = accountLeft.subscribe;
// Delete this draft here, because its form may not have been opened since the start.
onAccountLeft(
  () => void changeSession(() => deleteStoredItem(APPLICATION_DRAFT_KEY)).catch(() => undefined),
);

const sessionEnded = createListeners<void>();

/** Calls the listener when the service has ended a session and the user didn't ask for it. */
export const onSessionEnded = sessionEnded.subscribe;

/** Holds the signed-in account. Only this code changes it. */
export function createSession() {
  const store = createStore<SessionState>(() => ({
    user: null,
    loading: true,
    biometrics: UNKNOWN_BIOMETRICS,
  }));
  let lastAccount: string | null = null;
  /** Set while the user's own action ends the session. Resolves to whether the action succeeded. */
  let leaving: Promise<boolean> | null = null;
  /** Counts the changes of `user`, so that a late answer to the start doesn't undo one. */
  let changes = 0;

  function show(patch: Partial<SessionState>) {
    if (patch.user) {
      if (lastAccount && lastAccount !== patch.user.id) accountLeft.emit();
      lastAccount = patch.user.id;
      // Somebody who signs in has completed or given up their registration. The app would otherwise
      // open it again once it is locked.
      if (!store.getState().user) {
        void deleteStoredItem(PENDING_REGISTRATION_KEY).catch(() => undefined);
      }
    }
    store.setState(patch);
  }

  /** For everything but the start, which only shows who is signed in already. */
  function set(patch: Partial<SessionState>) {
    if ('user' in patch) changes += 1;
    show(patch);
  }

  const actions = sessionActions(store.getState, set);

  /** Rejects actions that would end the session while the driver's unit is at work. */
  const offDuty =
    <Args extends unknown[]>(action: (...args: Args) => Promise<void>) =>
    async (...args: Args) => {
      await mustBeOffDuty(store.getState().user);
      await action(...args);
    };

  async function signOutBy(action: () => Promise<unknown>) {
    const done = action();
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
   * Follows a sign-in or sign-out on another page of this browser. All pages share the stored
   * session, so this one would otherwise go on showing one account while it acts as another.
   */
  async function followStore() {
    const { user } = store.getState();
    if (!user) return;
    const stored = await storedUser();
    // If the store can't be read, assume that nobody has left.
    const isKept = stored ? stored.id === user.id : await hasTokens().catch(() => true);
    if (isKept || store.getState().user?.id !== user.id) return;
    set({ user: null });
    if (!stored) {
      accountLeft.emit();
      return;
    }
    // Let the former account's screens close first.
    await pause(0);
    if (!store.getState().user) set({ user: stored });
  }

  return {
    store,
    actions: {
      ...actions,
      verify: offDuty(actions.verify),
      signOut: offDuty(actions.signOut),
      signOutBy,
    },

    /**
     * Finds out who is signed in and listens for the end of the session. Returns a function that
     * stops listening.
     */
    open() {
      let isOpen = true;
      setSessionExpiredHandler(async () => {
        const { user, loading } = store.getState();
        const wasExpected = !user && !loading;
        const ownAction = leaving;
        await within(FAREWELL_MS, revokeWebPush(false)).catch(() => undefined);
        if (isOpen) set({ user: null });
        // Nobody was signed in, so somebody is just unlocking the app. The sign-in form shows the
        // error.
        if (wasExpected) return;
        if (!ownAction) sessionEnded.emit();
        // If the user's action failed, it didn't end the session. Somebody else had done so before.
        // Don't await the action here, because its own call waits for this function.
        else void ownAction.then((wasDone) => !wasDone && sessionEnded.emit());
      });
      const before = changes;
      const isSame = () => isOpen && changes === before;
      const publish = (patch: Partial<SessionState>) => isOpen && show(patch);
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

/** `remember` gets the account that last used the phone, even if nobody is signed in. */
async function restore(
  publish: (patch: Partial<SessionState>) => void,
  isSame: () => boolean,
  remember: (accountId: string | null) => void,
): Promise<SessionUser | null> {
  try {
    await migrateLegacyDriverSession();
    const biometrics = await readBiometricState();
    publish({ biometrics });
    // Biometrics lock only the account that switched them on. Restore any other as usual.
    const last = await storedUser();
    const isLocked = biometrics.enabled && (await opensByFinger(last?.id));
    remember(last?.id ?? (isLocked ? await fingerAccount() : null));
    if (!isLocked) return await restoreUser((user) => publish({ user }), isSame);
    await clearUnlockedSession();
    return null;
  } catch {
    // The store failed. A locked app must stay locked, so a flag that can't be read counts as on.
    const locked = await isBiometricLoginEnabled().catch(() => true);
    return locked ? null : storedUser();
  }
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

  /** Signs in with the service's answer. If that fails, nothing of it stays on the device. */
  async function enter(answer: SignInAnswer, check?: (user: SessionUser) => void) {
    const former = await getStoredItem(REFRESH_TOKEN_KEY).catch(() => null);
    try {
      const account = await persistSession(answer);
      // This session may have replaced that of a locked account. End the former one at the service.
      // Otherwise its notifications would still appear on this phone.
      if (former) void signOutAtService({ refreshToken: former });
      check?.(account);
      // If this setting can't be read, switch it off: it would count as on, and lock every start.
      await isBiometricLoginEnabled().catch(() => setBiometricLoginEnabled(false));
      set({ user: account });
    } catch (error) {
      await clearSession();
      set({ user: null });
      throw error;
    }
  }

  /**
   * Refuses an account that may not take over this phone. Only the service's answer tells which
   * account signs in, so the new session exists already and has to be ended.
   */
  async function mustSuitPhone({ user: newcomer, ...tokens }: SignInAnswer) {
    const { user } = current();
    try {
      await (user ? mustBeOffDuty(user) : mustNotReplaceDriver(newcomer?.id));
    } catch (error) {
      void signOutAtService(tokens);
      throw error;
    }
  }

  async function lock() {
    await clearUnlockedSession();
    set({ user: null });
  }

  /** Ends the session, on the phone and at the service. */
  async function leave() {
    const [token, refreshToken, pushToken] = await Promise.all(
      [TOKEN_KEY, REFRESH_TOKEN_KEY, PUSH_TOKEN_KEY].map(getStoredItem),
    );
    void signOutAtService({ token, refreshToken, pushToken });
    await clearSession();
  }

  const stopPickupTracking = () => stopPassengerPickupTracking().catch(() => undefined);
  // Don't let a dead connection delay the sign-out.
  const unbindBrowser = () => within(FAREWELL_MS, revokeWebPush(true)).catch(() => undefined);

  return {
    refreshBiometricState,

    async signIn(emailOrPhone: string, password: string, role: SessionUser['role'] = 'CLIENT') {
      const body = { emailOrPhone: emailOrPhone.trim(), password, role };
      const answer = await tell<SignInAnswer>('/auth/login', body, { once: true });
      const { user } = current();
      if (user && user.id === answer.user?.id) {
        // The user was signed in already, but a later call of the form had failed. Keep the old
        // session: the service recognises the driver's phone in the vehicle by it.
        void signOutAtService(answer);
        return;
      }
      const isRefused = (account?: SessionUser) => role === 'CLIENT' && isLegacyDriverOnly(account);
      // Trying a refused account ends any session on this phone, even its own. So check it like the
      // account of somebody else.
      await mustSuitPhone(isRefused(answer.user) ? { ...answer, user: undefined } : answer);
      await enter(answer, (account) => {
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
      await enter(answer);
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
      // If `isLocked` is true here, biometrics belong to another account. Then leave them on.
      if (!isLocked) await setBiometricLoginEnabled(false);
      await refreshBiometricState();
      set({ user: null });
      accountLeft.emit();
    },
  };
}
