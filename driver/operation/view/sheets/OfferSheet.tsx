/*
 * Presents one ride offer in full and passes the driver's decision on. offerOnSheet picks the
 * offer from the operation state, and the countdown, places, seats and price are all derived from
 * that one object on each render. Accepting and refusing both hand this same object to their
 * actions, while dismissing the sheet only calls closeOffer. Without an offer nothing is rendered.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Sheet } from '@/core/ui/Sheet';
import { texts } from '@/core/ui/texts';
import { offerDropoff, offerPickup, offerSeconds, offerTitle } from '@/driver/dispatch/offerLabels';
import { keltoPaymentAmount, keltoPaymentLabel } from '@/driver/journey/paymentTexts';
import { placeLabel } from '@/driver/kit/placeLabel';

import { offerOnSheet } from '../../figures';
import { shownRate } from '../CandidateCard';
import { isReady, useActions, useOperation } from '../operationContext';

/** The whole offer, with the buttons to accept or refuse it. */
export function OfferSheet() {
  const { styles, colors } = useThemed(sheet);
  const { acceptCandidate, ignoreCandidate, closeOffer } = useActions();
  const offer = useOperation(offerOnSheet);
  // Depends on nowMs from the state, so the countdown moves on with that clock. The eyebrow leaves
  // the seconds out only for null: 12 gives "· 12 s", and 0 is still shown as "· 0 s".
  const seconds = useOperation((state) => offer && offerSeconds(offer, state.nowMs));
  // Only accepting waits for this. Refusing is held back by busy alone, so the driver can turn an
  // offer down while the unit is not ready.
  const ready = useOperation(isReady);
  const busy = useOperation((state) => state.busy);
  // Has to stay below the hooks. Returning before them would change the number of hooks between
  // renders, which React does not allow.
  if (!offer) return null;
  // Serves as the title when the passenger has no name and as the caption otherwise, so the pickup
  // place is shown at the top either way.
  const place = placeLabel(offer.pickup.label, 'Punto del recorrido');
  // Because of ??, a seatsToReserve of 0 is kept, and only null or undefined falls through. With
  // no seatsToReserve and a partySize of 3 the metric reads "3 puestos"; with neither it reads "1
  // puesto". Exclusive rides don't use this number: they show riderCount, where 0 also becomes 1.
  const seats = offer.seatsToReserve ?? offer.partySize ?? 1;
  // Tested with !! further down, so that an empty value becomes false. React Native fails on a
  // bare string placed directly in a View.
  const rate = shownRate(offer);
  return (
    <Sheet
      open
      eyebrow={`${offerTitle(offer)}${seconds === null ? '' : ` · ${seconds} s`}`}
      title={offer.passengerName || place}
      caption={offer.passengerName ? place : undefined}
      footer={
        <>
          <Button
            large
            label="Agregar al recorrido"
            icon="arrow-forward"
            iconSide="after"
            loading={busy}
            disabled={!ready}
            onPress={() => acceptCandidate(offer)}
          />
          <Button
            kind="quiet"
            icon="ban"
            label="Rechazar solicitud"
            disabled={busy}
            onPress={() => ignoreCandidate(offer)}
          />
        </>
      }
      onClose={closeOffer}
    >
      <View style={styles.path}>
        <PathEnd color={colors.lime} caption={offerPickup(offer)} place={place} />
        <PathEnd
          color={colors.navy}
          caption={offer.flexibleDropoff ? 'BAJADA LIBRE' : 'DESTINO'}
          place={offerDropoff(offer)}
        />
      </View>
      <View style={styles.metrics}>
        {offer.exclusiveRide ? (
          <Metric value={String(offer.riderCount || 1)} label="pasajero · privado" />
        ) : (
          <Metric value={String(seats)} label={seats === 1 ? 'puesto' : 'puestos'} />
        )}
        <Metric value={`${offer.pickupEtaMinutes ?? 0} min`} label="para recoger" />
        <Metric value={`+${offer.detourMinutes ?? 0} min`} label="desvío" />
      </View>
      <View style={styles.payment}>
        <View style={styles.words}>
          <Text style={styles.caption}>FORMA DE PAGO</Text>
          <Text style={styles.method}>{keltoPaymentLabel(offer.paymentMethod)}</Text>
        </View>
        <View style={styles.end}>
          <Text style={styles.amount}>{keltoPaymentAmount(offer)}</Text>
          {!!rate && <Text style={styles.rate}>BCV · Bs. {rate}</Text>}
        </View>
      </View>
    </Sheet>
  );
}

/**
 * One end of the route. The colour is a prop because it is all that differs between the two dots;
 * size and border come from the shared style.
 */
function PathEnd({ color, caption, place }: { color: string; caption: string; place: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.pathEnd}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <View style={styles.words}>
        <Text style={styles.caption}>{caption}</Text>
        <Text style={styles.place}>{place}</Text>
      </View>
    </View>
  );
}

/**
 * Grouped with accessible, so that a screen reader reads "5 min para recoger" as one item instead
 * of two. The value shrinks to stay on one line, while the label may wrap to a second one and
 * grows by at most 10 % with the system font size, since three metrics share the row.
 */
function Metric({ value, label }: { value: string; label: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View accessible style={styles.metric}>
      <Text numberOfLines={1} adjustsFontSizeToFit style={styles.value}>
        {value}
      </Text>
      <Text numberOfLines={2} maxFontSizeMultiplier={1.1} style={styles.label}>
        {label}
      </Text>
    </View>
  );
}

/**
 * The metric boxes split their row evenly through flex: 1, whatever their text. In the payment
 * box, words takes up the free width and thereby pushes the amount to the right edge.
 */
const sheet = createThemedStyleSheet((c) => ({
  path: { gap: 12 },
  pathEnd: { flexDirection: 'row', gap: 12 },
  dot: {
    width: 16,
    height: 16,
    marginTop: 3,
    borderRadius: 8,
    borderWidth: 1,
    borderColor: c.line,
  },
  words: { flex: 1, minWidth: 0, gap: 1 },
  caption: { ...texts.label, fontSize: 12, color: c.muted },
  place: { ...texts.strong, fontSize: 17, lineHeight: 22, color: c.text },
  metrics: { flexDirection: 'row', gap: 8 },
  metric: {
    flex: 1,
    minWidth: 0,
    alignItems: 'center',
    gap: 1,
    paddingHorizontal: 4,
    paddingVertical: 11,
    borderRadius: 14,
    backgroundColor: c.surfaceAlt,
  },
  value: { fontFamily: fonts.black, fontSize: 20, color: c.text },
  label: { ...texts.note, textAlign: 'center', color: c.muted },
  payment: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 14,
    borderRadius: 14,
    backgroundColor: c.softBlue,
  },
  method: { ...texts.strong, fontSize: 16, color: c.text },
  end: { alignItems: 'flex-end' },
  amount: { fontFamily: fonts.black, fontSize: 20, color: c.text },
  rate: { ...texts.note, color: c.muted },
}));
