import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';

import { createSession, type SessionActions, type SessionState } from './session';

export type AuthContextValue = SessionState & SessionActions;

const AuthContext = createContext<AuthContextValue | null>(null);

export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext);
  if (!value) throw new Error('useAuth debe usarse dentro de AuthProvider');
  return value;
}

export function AuthProvider({ children }: { children: ReactNode }) {
  const [session] = useState(createSession);
  const state = useStore(session.store);
  useEffect(() => session.open(), [session]);

  const value = useMemo(() => {
    const { actions } = session;
    const accountId = state.user?.id ?? '';
    const updateUser: SessionActions['updateUser'] = (patch) =>
      actions.updateUser(patch, accountId);
    return { ...state, ...actions, updateUser };
  }, [state, session]);
  return <AuthContext.Provider value={value}>{children}</AuthContext.Provider>;
}
