import type { ReactNode, RefObject } from 'react';
import { RefreshControl, ScrollView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ScreenReveal } from '@/driver/home/kit/ScreenReveal';
import { loadAccount } from '@/driver/home/work/homeAnswers';
import { usePull } from '@/driver/kit/usePull';

import { COLUMN } from './column';

interface Props {
  page?: RefObject<ScrollView | null>;
  refreshing: boolean;
  above: ReactNode;
  children: ReactNode;
}

/** A section that scrolls, and loads the account again when it is pulled down. */
export function ScrolledSection({ page, refreshing, above, children }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  const pull = usePull(refreshing, () => void loadAccount());
  return (
    <ScrollView
      ref={page}
      keyboardShouldPersistTaps="handled"
      refreshControl={<RefreshControl {...pull} tintColor={colors.tealDark} />}
      contentContainerStyle={[styles.page, { paddingBottom: 96 + bottom }]}
    >
      {above}
      <ScreenReveal style={styles.section}>{children}</ScreenReveal>
    </ScrollView>
  );
}

const sheet = createThemedStyleSheet(() => ({
  page: { ...COLUMN, paddingTop: 14 },
  section: { gap: 14 },
}));
