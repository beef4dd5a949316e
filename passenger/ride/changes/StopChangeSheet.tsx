import { useRouter } from 'expo-router';
import { ScrollView, Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { CloseButton } from '@/core/ui/CloseButton';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { keyboard } from '@/device/keyboard';
import type { StopChangeProposal } from '@/domain/rides';
import { money } from '@/domain/stopChangeTexts';

import { detourNote, itineraryNote, paymentPlanNote } from './stopChange';
import { TripAlert, TripNote, TripRow } from './TripCard';
import type { StopChange } from './useStopChange';

interface Props {
  change: StopChange;
  /** Why the last requested change wasn't made, or "". */
  outcome: string;
}

/** Finds another place to get off, and then shows its price. */
export function StopChangeSheet({ change, outcome }: Props) {
  const { live, busy, error, close } = change;
  const { styles, colors } = useThemed(sheet);
  return (
    <SafeDialogModal
      visible
      transparent
      animationType="fade"
      aria-label="Cambiar parada"
      news={`${live?.id} ${live?.status}`}
      onRequestClose={() => !busy && close()}
    >
      <View style={styles.veil}>
        <View accessibilityViewIsModal style={styles.card}>
          <View style={styles.head}>
            <Text accessibilityRole="header" style={styles.title}>
              Cambiar parada
            </Text>
            {busy && <Spinner size="small" color={colors.tealDark} />}
            <CloseButton disabled={busy} onPress={close} />
          </View>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            style={styles.scroll}
            contentContainerStyle={styles.content}
          >
            {live ? (
              <Offer change={change} proposal={live} />
            ) : (
              <Search change={change} outcome={outcome} />
            )}
          </ScrollView>
          {/* Not in the scrolled part: below the places that were found, it would be out of sight. */}
          {!!error && (
            <View style={styles.failure}>
              <TripAlert isFailure text={error} />
            </View>
          )}
        </View>
      </View>
    </SafeDialogModal>
  );
}

function Offer({ change, proposal }: { change: StopChange; proposal: StopChangeProposal }) {
  const { now, busy, close, decide } = change;
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const { dest, extraCents, oldTotalCents, newTotalCents, paymentPlan, otherPassengers } = proposal;
  const isQuoted = proposal.status === 'QUOTED';
  const secondsLeft = Math.max(0, Math.ceil((proposal.expiresAt - now) / 1000));
  const planNote = paymentPlanNote(proposal);
  const others = itineraryNote(proposal);

  function openWallet() {
    close();
    router.navigate('/passenger/(tabs)/wallet');
  }

  return (
    <>
      <Text style={styles.place}>{dest.label}</Text>
      <Text style={styles.text}>{detourNote(proposal)}</Text>
      <View style={styles.price}>
        <Text style={styles.text}>
          Importe original {money(oldTotalCents)} · Desvío {money(extraCents)}
        </Text>
        <Text style={styles.total}>Nuevo total {money(newTotalCents)}</Text>
      </View>
      {!!planNote && <Text style={styles.text}>{planNote}</Text>}
      {paymentPlan?.kind === 'WALLET_EXTRA' && (
        <Action secondary label="Ir a Saldo KELTO" run={openWallet} />
      )}
      {otherPassengers > 0 && (
        <Text style={styles.text}>Se conservan las recogidas y bajadas comprometidas.</Text>
      )}
      {!!others && <Text style={styles.text}>{others}</Text>}
      <View style={styles.time}>
        <Text style={[styles.strong, styles.words]}>
          {isQuoted
            ? 'No se cobra el recargo antes de la aceptación.'
            : 'El conductor debe aceptar. No cambies el recorrido hasta la confirmación.'}
        </Text>
        {/* The seconds have a space of their own, so that the buttons don't move when there are
            fewer digits. */}
        <Text style={[styles.strong, styles.seconds]}>{` · ${secondsLeft} s`}</Text>
      </View>
      {isQuoted && (
        <Action
          label="Autorizar recargo y solicitar"
          disabled={busy}
          run={() => decide('REQUEST')}
        />
      )}
      <Action secondary label="Cancelar cambio" disabled={busy} run={() => decide('CANCEL')} />
    </>
  );
}

function Search({ change, outcome }: Props) {
  const { address, type, places, busy, clearError, search, quote } = change;
  const { styles, colors } = useThemed(sheet);
  return (
    <>
      {!!outcome && <TripNote text={outcome} />}
      <Text style={styles.text}>
        Para una parada dentro del trayecto, solo avisa al conductor. Si necesitas salir del
        trayecto, busca tu destino.
      </Text>
      <TextInput
        accessibilityLabel="Dirección, ciudad"
        placeholder="Dirección, ciudad"
        placeholderTextColor={colors.muted}
        value={address}
        readOnly={busy}
        returnKeyType="search"
        // With large text, an old message would leave no room for the field above the keyboard.
        onFocus={clearError}
        onChangeText={type}
        onSubmitEditing={() => void search()}
        style={styles.input}
      />
      <Action
        label="Buscar dirección"
        disabled={busy}
        run={() => {
          // On a small phone, it covers what is found.
          keyboard.dismiss();
          void search();
        }}
      />
      {places.map((place) => (
        <TripRow
          key={`${place.savedAs} ${place.label} ${place.lat} ${place.lng}`}
          icon="location-outline"
          title={place.savedAs ? `${place.savedAs} · ${place.label}` : place.label}
          text="Seleccionar y cotizar"
          disabled={busy}
          onPress={() => void quote(place)}
        />
      ))}
    </>
  );
}

interface ActionProps {
  label: string;
  run: () => void;
  disabled?: boolean;
  secondary?: boolean;
}

const Action = ({ label, run, disabled = false, secondary = false }: ActionProps) => (
  <Button
    kind={secondary ? 'quiet' : 'lime'}
    label={label}
    disabled={disabled}
    disabledOpacity={0.5}
    onPress={run}
  />
);

const sheet = createThemedStyleSheet((c) => ({
  veil: {
    // An absolute position would ignore the space for the keyboard.
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 14,
    backgroundColor: DIALOG_VEIL,
  },
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '96%',
    borderRadius: 26,
    overflow: 'hidden',
    backgroundColor: c.surface,
  },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingTop: 14,
    paddingBottom: 6,
    paddingHorizontal: 18,
  },
  title: { ...texts.title, flex: 1, color: c.text },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 12, padding: 18, paddingTop: 6 },
  failure: { padding: 18, paddingTop: 12, borderTopWidth: 1, borderTopColor: c.line },
  place: { ...texts.section, color: c.text },
  text: { ...texts.body, lineHeight: 19, color: c.muted },
  strong: { ...texts.label, lineHeight: 18, color: c.text },
  time: { flexDirection: 'row', alignItems: 'flex-end' },
  words: { flexShrink: 1 },
  seconds: { minWidth: 56, fontVariant: ['tabular-nums'] },
  price: { gap: 4, padding: 14, borderRadius: radius.lg, backgroundColor: c.surfaceAlt },
  total: { fontFamily: fonts.black, fontSize: 22, color: c.text },
  input: {
    minHeight: 50,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
    fontFamily: fonts.medium,
    fontSize: 15,
    color: c.text,
  },
}));
