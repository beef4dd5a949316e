import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { IconButton } from '@/core/ui/IconButton';
import { texts } from '@/core/ui/texts';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { Screen } from '@/passenger/kit/Screen';

import { Balance } from './Balance';
import { Movements } from './Movements';
import { useWallet } from './useWallet';

/** The passenger's balance, the button to recharge it, and its movements. */
export function WalletScreen() {
  const { styles } = useThemed(sheet);
  const wallet = useWallet();
  const { isRefreshing, refresh } = wallet;
  return (
    <Screen refreshing={isRefreshing} onRefresh={refresh}>
      <OfflineBar />
      <View style={styles.head}>
        <View style={styles.words}>
          <Text accessibilityRole="header" style={styles.title}>
            Saldo
          </Text>
          <Text style={styles.subtitle}>Tu dinero para viajar con KELTO</Text>
        </View>
        <IconButton
          icon="refresh"
          label="Actualizar saldo y movimientos"
          busy={isRefreshing}
          onPress={refresh}
        />
      </View>
      <View style={styles.page}>
        <Balance summary={wallet.summary} />
        <Movements wallet={wallet} />
      </View>
    </Screen>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 14 },
  words: { flex: 1, minWidth: 0 },
  title: { fontFamily: fonts.black, fontSize: 24, color: c.text },
  subtitle: { ...texts.note, color: c.muted },
  page: { gap: 12 },
}));
