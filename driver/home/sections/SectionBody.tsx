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
import type { HomeData } from '@/driver/home/work/useHomeData';

import { AccountError } from './AccountError';
import { COLUMN } from './column';
import { ProfileSection } from './ProfileSection';
import { ScrolledSection } from './ScrolledSection';
import { StartSection } from './StartSection';
import { ZonesSection } from './ZonesSection';

interface Props {
  data: HomeData;
  home: HomeStore;
  unreadAlerts: number;
  /** Opens the operation screen. */
  onOperate: () => void;
}

/** The section that is open, above the bar. */
export function SectionBody({ data, home, unreadAlerts, onOperate }: Props) {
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
      refreshing={data.isAccountLoading}
      text={data.accountError || (isCut ? 'Sin internet. Estos son tus últimos datos.' : '')}
    />
  );
  const { Notice, marksUnknown } = home.ways;
  const above = (
    <>
      {error}
      {Notice && <Notice data={data} />}
    </>
  );
  const host = [styles.host, { marginBottom: BAR_HEIGHT + bottom }];

  switch (section) {
    case 'inicio':
      return (
        <StartSection data={data} home={home} unreadAlerts={unreadAlerts} onOperate={onOperate}>
          {above}
        </StartSection>
      );
    case 'zonas':
      return (
        <ScrolledSection
          key={section}
          page={zones}
          refreshing={data.isAccountLoading}
          above={above}
        >
          <ZonesSection data={data} home={home} onOperate={onOperate} onChosen={showNextStep} />
        </ScrolledSection>
      );
    case 'perfil':
      return (
        <ScrolledSection key={section} refreshing={data.isAccountLoading} above={above}>
          <ProfileSection data={data} home={home} />
        </ScrolledSection>
      );
    case 'ganancias':
      return (
        // Keeps the keyboard from covering the field for the amount to pay.
        <KeyboardAvoidingView behavior="padding" keyboardVerticalOffset={top} style={host}>
          {error}
          <BalanceView
            prioritizeDebtPayment={paysDebtFirst}
            finance={data.finance}
            error={data.financeError}
            refreshing={data.isFinanceLoading}
            onEditPayout={() => home.set({ sheet: 'payout' })}
            onRefresh={() => void loadFinance()}
          />
        </KeyboardAvoidingView>
      );
    case 'actividad':
      return (
        <View style={host}>
          {error}
          {marksUnknown && !data.activity ? (
            <NoActivity refreshing={data.isAccountLoading} onRefresh={() => void loadAccount()} />
          ) : (
            <ActivityView
              activity={data.activity}
              finance={data.finance}
              marksUnknown={marksUnknown}
              refreshing={data.isAccountLoading}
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
