import { StyleSheet } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { Spinner } from '@/core/ui/Spinner';
import { HomeScreen } from '@/driver/home/HomeScreen';

import { browserWays } from './browserWays';

/** The driver's main screen in a browser. Each account starts with a new one. */
export default function DriverWebHome() {
  const { user, loading } = useAuth();
  if (loading) return <Spinner size="large" style={styles.waiting} />;
  // The layout sends signed-out users back to the entry screen.
  return user && <HomeScreen key={String(user.id || user.email)} ways={browserWays} />;
}

const styles = StyleSheet.create({ waiting: { flex: 1 } });
