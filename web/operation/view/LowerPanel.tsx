import { useRef, useState } from 'react';
import {
  type GestureResponderEvent,
  type LayoutChangeEvent,
  type LayoutRectangle,
  ScrollView,
  useWindowDimensions,
  View,
} from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Spinner } from '@/core/ui/Spinner';

import {
  canAct,
  chosenDirection,
  directionChoices,
  goodFix,
  isLeft,
  newsOf,
  offersOf,
  stageOf,
} from '../figures';
import { isBusy, useActions, useDay } from './context';
import { JourneyPanel } from './JourneyPanel';
import { Button, Choice, Heading, Note, Warning } from './pieces';
import { SetupPanel } from './SetupPanel';

export const HIGHEST = 0.46;
/**
 * The panel shrinks before the list of passengers does, but not completely. Its buttons must stay
 * in reach even if a van is full.
 */
export const GIVES_WAY = { flexGrow: 0, flexShrink: 1000, minHeight: 110 };
const PADDING = 14;

/**
 * Everything that the driver can do now. It scrolls and leaves room for the map. With `isFree`, its
 * height isn't limited.
 */
export function LowerPanel({ isFree }: { isFree: boolean }) {
  const { styles, colors } = useThemed(sheet);
  const { height } = useWindowDimensions();
  const { loadSetup } = useActions();
  const stage = useDay(stageOf);
  const busy = useDay(isBusy);
  const news = useDay(newsOf);
  const isIncomplete = useDay(
    ({ trayectos, zones }) => trayectos.length === 0 || zones.length === 0,
  );
  // Messages and offers come and go, which moves everything below them, and another stop may become
  // the next one. Touches are ignored for a moment then, since they were meant for what was there
  // before.
  const shown = useDay((state) =>
    [
      state.busy,
      newsOf(state),
      state.journey?.nextStop?.id,
      ...offersOf(state).map(({ requestId }) => requestId),
    ].join(' '),
  );
  const isAway = useDay(({ visible, online }) => !visible || !online);
  const { page, touches, measurePage, show } = useInSight();
  return (
    <View style={[styles.panel, !isFree && { maxHeight: height * HIGHEST }]}>
      {!!news && (
        // The message is above the scrolling part, so that the driver sees the result of the last
        // action even when scrolled to the end.
        <View style={styles.news}>
          <Warning isNews>{news}</Warning>
        </View>
      )}
      <View style={styles.scroll}>
        <ScrollView
          key={stage}
          ref={page}
          {...touches}
          onLayout={measurePage}
          // This makes it possible to focus the page and scroll it by keyboard.
          tabIndex={0}
          style={styles.scroll}
          contentContainerStyle={styles.content}
        >
          {stage === 'setup' && isIncomplete && (
            <Button
              kind="quiet"
              icon="refresh"
              label="Reintentar consulta de trayecto y zonas"
              disabled={busy}
              onPress={loadSetup}
            />
          )}
          {isAway && (
            <Warning>Sin conexión o pantalla oculta. No se aceptan nuevas solicitudes.</Warning>
          )}
          {stage === 'setup' && <SetupPanel />}
          {stage === 'foreign' && <ForeignNotice />}
          {stage === 'paused' && <PausedPanel />}
          {stage === 'journey' && <JourneyPanel onAppear={show} />}
          {stage === 'missing' && <RecoverPanel />}
          {stage !== 'setup' && stage !== 'foreign' && <ClosingButtons />}
        </ScrollView>
        {busy && (
          // The spinner is above the scrolling part, since the pressed button may be at its end.
          <View pointerEvents="none" style={styles.busy}>
            <Spinner color={colors.blueText} />
          </View>
        )}
        <FirstMoment of={shown} />
      </View>
    </View>
  );
}

/**
 * Scrolls to what the driver needs when it appears. On a low screen, its important button would
 * otherwise be out of sight. A page under their finger stays where it is.
 */
function useInSight() {
  const page = useRef<ScrollView>(null);
  const height = useRef(0);
  const wanted = useRef<LayoutRectangle>(null);
  const isHeld = useRef(false);
  function settle() {
    if (!height.current || !wanted.current) return;
    const end = wanted.current.y + wanted.current.height + PADDING;
    const y = Math.max(0, end - height.current);
    if (!isHeld.current) page.current?.scrollTo({ y, animated: false });
    wanted.current = null;
  }
  const [letGo] = useState(() => () => {
    isHeld.current = false;
  });
  return {
    page,
    touches: {
      onTouchStart({ target }: GestureResponderEvent) {
        isHeld.current = true;
        // If an offer disappears under the finger, only its own element still hears the touch end.
        const touched = target as unknown as HTMLElement;
        for (const end of ['touchend', 'touchcancel']) touched.addEventListener(end, letGo);
      },
    },
    measurePage({ nativeEvent }: LayoutChangeEvent) {
      height.current = nativeEvent.layout.height;
      settle();
    },
    show(layout: LayoutRectangle) {
      wanted.current = layout;
      settle();
    },
  };
}

function ForeignNotice() {
  const { loadSetup, end } = useActions();
  const busy = useDay(isBusy);
  const mayEnd = useDay(isLeft);
  return (
    <>
      <Warning>
        Hay una jornada iniciada fuera de esta sesión web. No se enviará GPS ni se modificarán sus
        pasajeros.{mayEnd ? '' : ' Finalízala en el dispositivo donde se inició.'}
      </Warning>
      <Button label="Actualizar estado" onPress={loadSetup} />
      {mayEnd && <Button kind="quiet" label="Finalizar jornada" disabled={busy} onPress={end} />}
    </>
  );
}

function PausedPanel() {
  const { askForPosition, resume } = useActions();
  const mayResume = useDay((state) => !state.busy && state.mapReady && goodFix(state) !== null);
  return (
    <>
      <Heading>Jornada pausada</Heading>
      <Button kind="quiet" icon="locate" label="Activar GPS" onPress={askForPosition} />
      <Button icon="play" label="Reanudar" disabled={!mayResume} onPress={resume} />
    </>
  );
}

function RecoverPanel() {
  const { chooseDirection, recoverJourney } = useActions();
  const choices = useDay(directionChoices);
  const zoneId = useDay((state) => state.zoneId);
  const mayRecover = useDay(
    (state) =>
      !state.busy && state.mapReady && goodFix(state) !== null && chosenDirection(state) !== null,
  );
  return (
    <>
      <Warning>
        La unidad está activa pero falta iniciar el recorrido KELTO. Puedes recuperarlo sin abrir
        otra sesión.
      </Warning>
      {choices.map(
        ({ id, name, zone }) =>
          zone?.remote && (
            <Choice
              key={id}
              title={`Hacia ${name}`}
              selected={zone.id === zoneId}
              onPress={() => chooseDirection(zone.id)}
            />
          ),
      )}
      <Button label="Recuperar recorrido" disabled={!mayRecover} onPress={recoverJourney} />
    </>
  );
}

function ClosingButtons() {
  const { openUnpaid, pause, end } = useActions();
  const busy = useDay(isBusy);
  const mayAct = useDay(canAct);
  const isActive = useDay(({ operation }) => operation?.unit.status === 'ACTIVE');
  return (
    <>
      <Button
        kind="quiet"
        label="Reportar pago pendiente"
        disabled={!mayAct}
        onPress={() => openUnpaid(true)}
      />
      {isActive && <Button kind="quiet" label="Pausar jornada" disabled={busy} onPress={pause} />}
      <Button kind="quiet" label="Finalizar jornada" disabled={busy} onPress={end} />
      <Note>
        Aceptar pasajeros o reservas no genera ganancias. KELTO confirma los cobros al realizar el
        viaje.
      </Note>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  panel: {
    ...GIVES_WAY,
    borderTopWidth: 1,
    borderTopColor: c.line,
    backgroundColor: c.bg,
  },
  news: { paddingHorizontal: 14, paddingTop: 10 },
  scroll: { flexGrow: 0, flexShrink: 1 },
  busy: {
    ...bordered(c),
    position: 'absolute',
    top: 8,
    right: 8,
    padding: 8,
    borderRadius: 20,
  },
  content: { gap: 10, padding: PADDING },
}));
