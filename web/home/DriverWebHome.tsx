import { StyleSheet } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { Spinner } from '@/core/ui/Spinner';
import { HomeScreen } from '@/driver/home/HomeScreen';

import { browserWays } from './browserWays';

/** The driver's main screen in a browser; each account begins with one of its own. */
export default function DriverWebHome() {
  const { user, loading } = useAuth();
  if (loading) return <Spinner size="large" style={styles.waiting} />;
  // The layout sends who is signed out back to the entry.
  return user && <HomeScreen key={String(user.id || user.email)} ways={browserWays} />;
}

const styles = StyleSheet.create({ waiting: { flex: 1 } });
