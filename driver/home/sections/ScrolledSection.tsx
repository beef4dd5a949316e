import { type ReactNode, useState } from 'react';
import { RefreshControl, ScrollView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ScreenReveal } from '@/driver/home/kit/ScreenReveal';
import { loadAccount } from '@/driver/home/work/homeAnswers';

import { COLUMN } from './column';

/** A section that scrolls, and reads the account again when it is pulled down. */
export function ScrolledSection({ error, children }: { error: ReactNode; children: ReactNode }) {
  const { styles, colors } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  const [isPulled, setIsPulled] = useState(false);
  const refresh = () => {
    setIsPulled(true);
    void loadAccount().finally(() => setIsPulled(false));
  };
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      refreshControl={
        <RefreshControl refreshing={isPulled} onRefresh={refresh} tintColor={colors.tealDark} />
      }
      contentContainerStyle={[styles.page, { paddingBottom: 96 + bottom }]}
    >
      {error}
      <ScreenReveal style={styles.section}>{children}</ScreenReveal>
    </ScrollView>
  );
}

const sheet = createThemedStyleSheet(() => ({
  page: { ...COLUMN, paddingTop: 14 },
  section: { gap: 14 },
}));
