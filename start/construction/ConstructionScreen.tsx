/*
 * Fills the space it is given with a short notice and the ways out that make sense at that moment.
 * It serves both as a route of its own and as part of the provisional home.
 */
import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';

/** Shown on routes whose screen isn't built yet. */
export default function ConstructionScreen() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const { user, signOut } = useAuth();
  // Going back is offered only if there is history, and signing out only if there is a user. After
  // `/mode` or a sign-out the route is replaced, so the back button doesn't return here. The move
  // to `/` waits for `signOut` to succeed; if that rejects, the user stays on this screen.
  return (
    <View style={styles.screen}>
      <Icon name="construct-outline" size={44} color={colors.muted} />
      <Text accessibilityRole="header" style={styles.title}>
        En construcción
      </Text>
      <Text style={styles.text}>Esta pantalla estará lista muy pronto.</Text>
      {router.canGoBack() && (
        <Button kind="quiet" style={styles.action} label="Volver" onPress={() => router.back()} />
      )}
      <Button
        kind="quiet"
        style={styles.action}
        label="Cambiar de modalidad"
        onPress={() => router.replace('/mode')}
      />
      {user && (
        <Button
          kind="quiet"
          style={styles.action}
          label="Cerrar sesión"
          onPress={() => void signOut().then(() => router.replace('/'))}
        />
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((colors) => ({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 10, padding: 24 },
  title: { fontFamily: fonts.black, fontSize: 22, textAlign: 'center', color: colors.text },
  text: {
    marginBottom: 12,
    fontFamily: fonts.medium,
    fontSize: 14,
    textAlign: 'center',
    color: colors.muted,
  },
  action: { minWidth: 240 },
}));
