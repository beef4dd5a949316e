import { ScrollView, Text, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { hasStopChange, isPanelOpen, stageOf } from '../figures';
import { AlertStrip, MessageBar } from './AlertStrip';
import { CollapsedDock } from './CollapsedDock';
import { useActions, useDay } from './context';
import { Dialogs } from './Dialogs';
import { Header, useLeave } from './Header';
import { GIVES_WAY, HIGHEST, LowerPanel } from './LowerPanel';
import { MapStage } from './MapStage';
import { PassengerDock } from './PassengerDock';
import { StatusStrip } from './StatusStrip';
import { StopChanges } from './StopChanges';

const LOW = 500;

export function OperationPage() {
  const { styles, colors } = useThemed(sheet);
  const loading = useDay((state) => state.loading);
  const isApproved = useDay(({ profile }) => profile?.approved === true);
  const { width, height } = useWindowDimensions();
  // On a phone held sideways, or with the page zoomed in, there is no room below the map.
  const isLying = height < LOW && width > height;
  if (loading) {
    return (
      <View style={[styles.page, styles.middle]}>
        <Spinner size="large" color={colors.blueText} />
        <Text style={styles.text}>Cargando operación…</Text>
      </View>
    );
  }
  if (!isApproved) return <NotAvailable />;
  return (
    <SafeAreaView style={styles.page}>
      <Header />
      <StatusStrip />
      <MessageBar isLying={isLying} />
      <AlertStrip />
      <View style={[styles.body, isLying && styles.beside]}>
        <MapStage />
        {isLying ? (
          <ScrollView tabIndex={0} style={styles.side}>
            <Panels isFree />
          </ScrollView>
        ) : (
          <Panels />
        )}
      </View>
      <Dialogs />
    </SafeAreaView>
  );
}

/** With `isFree`, the panels' height isn't limited, because the view around them scrolls. */
function Panels({ isFree = false }) {
  const { styles } = useThemed(sheet);
  const isJourney = useDay((state) => stageOf(state) === 'journey');
  const isOpen = useDay(isPanelOpen);
  const isAsked = useDay(hasStopChange);
  const { height } = useWindowDimensions();
  const panel = isOpen && <LowerPanel isFree={isFree || isAsked} />;
  return (
    <>
      {isJourney && (
        <>
          <PassengerDock />
          <CollapsedDock />
        </>
      )}
      {isAsked ? (
        // A low screen has no room for both, so they scroll together.
        <ScrollView
          tabIndex={0}
          style={[styles.changes, !isFree && { maxHeight: height * HIGHEST }]}
        >
          <StopChanges />
          {panel}
        </ScrollView>
      ) : (
        panel
      )}
    </>
  );
}

function NotAvailable() {
  const { styles } = useThemed(sheet);
  const { loadSetup } = useActions();
  const { goHome } = useLeave();
  const message = useDay((state) => state.message);
  return (
    <View style={[styles.page, styles.middle]}>
      <Card style={styles.card}>
        <Text accessibilityRole="header" style={styles.title}>
          Operación no disponible
        </Text>
        <Text style={styles.text}>{message || 'Tu perfil de conductor necesita aprobación.'}</Text>
        <Button label="Actualizar" onPress={loadSetup} />
        <Button kind="quiet" label="Volver" onPress={goHome} />
      </Card>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.bg },
  body: { flex: 1 },
  beside: { flexDirection: 'row' },
  changes: GIVES_WAY,
  side: { flex: 1, borderLeftWidth: 1, borderLeftColor: c.line },
  middle: { alignItems: 'center', justifyContent: 'center', gap: 12, padding: 16 },
  card: { width: '100%', maxWidth: 440, gap: 12 },
  title: { ...texts.title, color: c.text },
  text: { ...texts.body, fontSize: 15, color: c.muted },
}));
