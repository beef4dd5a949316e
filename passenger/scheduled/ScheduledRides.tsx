import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import { Screen } from '@/passenger/kit/Screen';

import { Agenda } from './Agenda';
import { useScheduledRides } from './useScheduledRides';
import { Dock } from './wizard/Dock';
import { Steps, WizardTop } from './wizard/Steps';

/** The passenger's reservations, and the four steps to a new one. */
export default function ScheduledRides() {
  const { styles } = useThemed(sheet);
  const rides = useScheduledRides();
  const { wizard, message, listError, notice } = rides;
  const isWizard = wizard.step !== null;
  const problems = (
    <>
      {!!listError && (
        <Text {...ANNOUNCED_ERROR} style={styles.problem}>
          No se pudo consultar la agenda: {listError}
        </Text>
      )}
      {!!notice && <Text style={styles.notice}>{notice}</Text>}
    </>
  );
  const news = !!message && (
    <View {...ANNOUNCED_ERROR} style={[styles.message, isWizard ? styles.failure : styles.news]}>
      <Text style={styles.text}>{message}</Text>
    </View>
  );
  return (
    <Screen scroll={false} fill compact={isWizard} flushBottom avoidsKeyboard>
      <ProfilePageHeader
        compact={isWizard}
        title={isWizard ? 'Programar viaje' : 'Viajes programados'}
        subtitle={isWizard ? 'Reserva con saldo KELTO' : 'Tu agenda de movilidad'}
        onBack={isWizard ? wizard.back : undefined}
      />
      {isWizard ? (
        <>
          <WizardTop wizard={wizard} />
          <ScrollView
            // Each step starts at its top.
            key={wizard.step}
            keyboardShouldPersistTaps="handled"
            showsVerticalScrollIndicator={false}
            style={fill.all}
            contentContainerStyle={styles.body}
          >
            <Steps wizard={wizard} onRetry={rides.refresh}>
              {problems}
            </Steps>
          </ScrollView>
        </>
      ) : (
        <Agenda rides={rides}>{problems}</Agenda>
      )}
      {isWizard ? <Dock wizard={wizard}>{news}</Dock> : news}
    </Screen>
  );
}

const fill = StyleSheet.create({ all: { flex: 1 } });

const sheet = createThemedStyleSheet((c) => ({
  body: { gap: 10, paddingTop: 8, paddingBottom: 16 },
  problem: { ...texts.body, color: c.danger },
  notice: { ...texts.note, color: c.muted },
  message: {
    paddingHorizontal: 12,
    paddingVertical: 9,
    borderRadius: 11,
    backgroundColor: c.infoSoft,
  },
  failure: { backgroundColor: c.dangerSoft },
  // Keeps clear of the tab bar's raised button.
  news: { marginBottom: 34, borderWidth: 1, borderColor: c.line },
  text: { ...texts.body, color: c.text },
}));
