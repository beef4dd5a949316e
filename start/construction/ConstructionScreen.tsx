import { useRouter } from 'expo-router';
import { Pressable, Text, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { C, createThemedStyleSheet, fonts } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { Icon } from '@/core/ui/Icon';

/** Stands in every route whose own screen isn't built yet, and is no dead end. */
export default function ConstructionScreen() {
  useKeltoDriverTheme();
  const router = useRouter();
  const { user, signOut } = useAuth();
  return (
    <View style={styles.screen}>
      <Icon name="construct-outline" size={44} color={C.muted} />
      <Text accessibilityRole="header" style={styles.title}>
        En construcción
      </Text>
      <Text style={styles.text}>Esta pantalla estará lista muy pronto.</Text>
      {router.canGoBack() && <Action text="Volver" onPress={() => router.back()} />}
      <Action text="Cambiar de modalidad" onPress={() => router.replace('/mode')} />
      {user && (
        <Action
          text="Cerrar sesión"
          onPress={() => void signOut().then(() => router.replace('/'))}
        />
      )}
    </View>
  );
}

function Action({ text, onPress }: { text: string; onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [styles.action, pressed && styles.pressed]}
    >
      <Text style={styles.actionText}>{text}</Text>
    </Pressable>
  );
}

const styles = createThemedStyleSheet((colors) => ({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 10, padding: 24 },
  title: { fontFamily: fonts.black, fontSize: 22, textAlign: 'center', color: colors.text },
  text: {
    marginBottom: 12,
    fontFamily: fonts.medium,
    fontSize: 14,
    textAlign: 'center',
    color: colors.muted,
  },
  action: {
    minHeight: 48,
    minWidth: 240,
    paddingHorizontal: 16,
    paddingVertical: 10,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  pressed: { opacity: 0.7 },
  actionText: { fontFamily: fonts.bold, fontSize: 14, textAlign: 'center', color: colors.text },
}));
