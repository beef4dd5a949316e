import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { CloseButton } from '@/core/ui/CloseButton';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { JourneyCandidate } from '@/domain/journeys';
import { plural } from '@/domain/plural';
import { isInBolivars } from '@/domain/tripPayment';
import { venezuelanNumber } from '@/domain/venezuelanNumber';
import { offerDropoff, offerTitle } from '@/driver/dispatch/offerLabels';
import { keltoPaymentAmount, keltoPaymentLabel } from '@/driver/journey/paymentTexts';
import { placeLabel } from '@/driver/kit/placeLabel';

import { selectedCandidate } from '../figures';
import { DockIcon } from './DockRow';
import { isReady, useActions, useOperation } from './operationContext';

/** The offer in front. It takes the place of the dock. */
export function CandidateCard() {
  const { styles, colors } = useThemed(sheet);
  const { acceptCandidate, closeCandidate } = useActions();
  const candidate = useOperation(selectedCandidate);
  const ready = useOperation(isReady);
  const busy = useOperation((state) => state.busy);
  if (!candidate) return null;
  const { partySize, pickupEtaMinutes, detourMinutes, paymentMethod } = candidate;
  const rate = shownRate(candidate);
  return (
    <View style={styles.card}>
      <ScrollView style={styles.scroller} contentContainerStyle={styles.content}>
        <View style={styles.row}>
          <DockIcon name="person-add" color={colors.blueText} tile={colors.softBlue} />
          <View style={styles.words}>
            <Text
              numberOfLines={1}
              maxFontSizeMultiplier={1.2}
              style={[styles.kicker, { color: colors.blueText }]}
            >
              {offerTitle(candidate)}
            </Text>
            <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.title}>
              {placeLabel(candidate.pickup.label, 'Punto del recorrido')}
            </Text>
            <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.meta}>
              → {offerDropoff(candidate)}
            </Text>
          </View>
          <CloseButton onPress={closeCandidate} />
        </View>
        <View style={styles.row}>
          <Metric text={`${partySize} puesto${plural(partySize)}`} />
          <Metric text={`${pickupEtaMinutes} min`} />
          <Metric text={`+${detourMinutes} min`} />
        </View>
        <View style={styles.row}>
          <Icon name="wallet" size={22} color={colors.muted} />
          <View style={styles.words}>
            <Text maxFontSizeMultiplier={1.2} style={styles.method}>
              {keltoPaymentLabel(paymentMethod)}
            </Text>
            <Text maxFontSizeMultiplier={1.2} style={styles.amount}>
              {keltoPaymentAmount(candidate)}
            </Text>
          </View>
          {!!rate && (
            <Text maxFontSizeMultiplier={1.2} style={styles.method}>
              BCV {rate}
            </Text>
          )}
        </View>
      </ScrollView>
      <Button
        large
        maxFontSizeMultiplier={1.2}
        label="Agregar al recorrido"
        icon="arrow-forward"
        iconSide="after"
        loading={busy}
        disabled={!ready}
        onPress={() => acceptCandidate(candidate)}
      />
    </View>
  );
}

function Metric({ text }: { text: string }) {
  const { styles } = useThemed(sheet);
  return (
    <Text numberOfLines={1} maxFontSizeMultiplier={1.1} style={styles.metric}>
      {text}
    </Text>
  );
}

/** The official exchange rate, or an empty text if the passenger doesn't pay in bolívares. */
export function shownRate({ paymentMethod, paymentExchangeRate }: JourneyCandidate): string {
  const isShown = isInBolivars(paymentMethod) && paymentExchangeRate > 0;
  return isShown ? venezuelanNumber(paymentExchangeRate, 2) : '';
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexShrink: 1,
    gap: 10,
    margin: 8,
    padding: 12,
    borderRadius: 24,
  },
  // The text can scroll, so that the button stays in reach.
  scroller: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 9 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flex: 1, minWidth: 0, gap: 1 },
  kicker: { fontFamily: fonts.black, fontSize: 12, letterSpacing: 0.5 },
  title: { fontFamily: fonts.black, fontSize: 19, lineHeight: 25, color: c.text },
  meta: { ...texts.body, fontSize: 14.5, color: c.text },
  metric: {
    flex: 1,
    paddingVertical: 6,
    borderRadius: 12,
    overflow: 'hidden',
    textAlign: 'center',
    fontFamily: fonts.black,
    fontSize: 16,
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  method: { ...texts.label, color: c.muted },
  amount: { fontFamily: fonts.black, fontSize: 18, color: c.text },
}));
