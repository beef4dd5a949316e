import { useEffect, useEffectEvent, useRef } from 'react';
import { KeyboardAvoidingView, type ScrollView, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useConnected } from '@/core/tools/useConnected';
import { useReduceMotion } from '@/core/ui/useReduceMotion';
import { ActivityView } from '@/driver/home/activity/ActivityView';
import { NoActivity } from '@/driver/home/activity/NoActivity';
import { BAR_HEIGHT } from '@/driver/home/bar/BottomBar';
import { BalanceView } from '@/driver/home/money/BalanceView';
import type { HomeStore } from '@/driver/home/ways';
import { loadAccount, loadFinance } from '@/driver/home/work/homeAnswers';
import type { Work } from '@/driver/home/work/useWork';

import { AccountError } from './AccountError';
import { COLUMN } from './column';
import { ProfileSection } from './ProfileSection';
import { ScrolledSection } from './ScrolledSection';
import { StartSection } from './StartSection';
import { ZonesSection } from './ZonesSection';

interface Props {
  work: Work;
  home: HomeStore;
  unreadAlerts: number;
  /** Opens the operation screen. */
  onOperate: () => void;
}

/** The section that is open, above the bar. */
export function SectionBody({ work, home, unreadAlerts, onOperate }: Props) {
  const { styles } = useThemed(sheet);
  const { top, bottom } = useSafeAreaInsets();
  const reduceMotion = useReduceMotion();
  const zones = useRef<ScrollView>(null);
  const section = useStore(home, (state) => state.section);
  const paysDebtFirst = useStore(home, (state) => state.paysDebtFirst);
  const hasJustChosen = useStore(home, (state) => state.hasJustChosen);
  const showNextStep = () => zones.current?.scrollToEnd({ animated: !reduceMotion });
  const arrive = useEffectEvent(showNextStep);
  useEffect(() => {
    if (hasJustChosen) arrive();
  }, [hasJustChosen]);
  // Without a connection, the figures below are from the last update.
  const isCut = useConnected() === false;
  const error = (
    <AccountError
      section={section}
      refreshing={work.isAccountLoading}
      text={work.accountError || (isCut ? 'Sin internet. Estos son tus últimos datos.' : '')}
    />
  );
  const { Notice, marksUnknown } = home.ways;
  const above = (
    <>
      {error}
      {Notice && <Notice work={work} />}
    </>
  );
  const host = [styles.host, { marginBottom: BAR_HEIGHT + bottom }];

  switch (section) {
    case 'inicio':
      return (
        <StartSection work={work} home={home} unreadAlerts={unreadAlerts} onOperate={onOperate}>
          {above}
        </StartSection>
      );
    case 'zonas':
      return (
        <ScrolledSection
          key={section}
          page={zones}
          refreshing={work.isAccountLoading}
          above={above}
        >
          <ZonesSection work={work} home={home} onOperate={onOperate} onChosen={showNextStep} />
        </ScrolledSection>
      );
    case 'perfil':
      return (
        <ScrolledSection key={section} refreshing={work.isAccountLoading} above={above}>
          <ProfileSection work={work} home={home} />
        </ScrolledSection>
      );
    case 'ganancias':
      return (
        // Keeps the keyboard from covering the field for the amount to pay.
        <KeyboardAvoidingView behavior="padding" keyboardVerticalOffset={top} style={host}>
          {error}
          <BalanceView
            prioritizeDebtPayment={paysDebtFirst}
            finance={work.finance}
            error={work.financeError}
            refreshing={work.isFinanceLoading}
            onEditPayout={() => home.set({ sheet: 'payout' })}
            onRefresh={() => void loadFinance()}
          />
        </KeyboardAvoidingView>
      );
    case 'actividad':
      return (
        <View style={host}>
          {error}
          {marksUnknown && !work.activity ? (
            <NoActivity refreshing={work.isAccountLoading} onRefresh={() => void loadAccount()} />
          ) : (
            <ActivityView
              activity={work.activity}
              finance={work.finance}
              marksUnknown={marksUnknown}
              refreshing={work.isAccountLoading}
              onBalance={() => home.show('ganancias')}
              onRefresh={() => void loadAccount()}
            />
          )}
        </View>
      );
  }
}

const sheet = createThemedStyleSheet(() => ({
  host: { flex: 1, ...COLUMN, paddingTop: 9 },
}));
