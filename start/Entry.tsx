import { Redirect } from 'expo-router';
import { View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { getPreferredMode } from '@/core/session/preferredMode';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useKept } from '@/core/tools/useKept';
import { Spinner } from '@/core/ui/Spinner';
import { readPendingRegistration } from '@/passenger/shell/auth/pendingRegistration';

import { resolvePreferredEntry } from './preferredEntry';

/**
 * "/": where the app starts unless it is opened at another address, and where screens send a user
 * whose session is over.
 */
export function Index() {
  const { styles, colors } = useThemed(sheet);
  const { user, loading } = useAuth();
  const mode = useKept(getPreferredMode);
  const pending = useKept(readPendingRegistration);

  if (loading || mode === undefined || pending === undefined) {
    return (
      <View style={styles.screen}>
        <Spinner size="large" color={colors.teal} />
      </View>
    );
  }
  // The system may close the app while a new user reads the code in their e-mail.
  if (!user && pending) return <Redirect href="/passenger/register" />;
  return <Redirect href={resolvePreferredEntry(mode, user)} />;
}

const sheet = createThemedStyleSheet((colors) => ({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.bg,
  },
}));
