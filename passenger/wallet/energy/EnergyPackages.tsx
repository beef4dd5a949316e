import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber, objectRows } from '@/core/tools/rows';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { AccessWalletSummary } from '@/domain/money';
import { passengerPlatformAlert } from '@/passenger/kit/passengerPlatformAlert';
import { SectionTitle } from '@/passenger/kit/SectionTitle';
import { Strip, useInSight } from '@/passenger/kit/Strip';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

type Package = AccessWalletSummary['packages'][number];

const CARD = 234;
const GAP = 10;

/**
 * Packages of Energía to choose from. The button only explains the order; it doesn't place one yet.
 */
export function EnergyPackages({ packages }: { packages?: Package[] }) {
  const { styles } = useThemed(sheet);
  const [chosenId, setChosenId] = useState('ENERGY_30');
  const rows = objectRows<Package>(packages);
  const chosen = rows.find(({ id }) => id === chosenId) ?? rows[0];
  return (
    <View>
      <SectionTitle title="Carga tu Energía" action="Desliza para elegir" />
      {chosen && (
        <View style={styles.choice}>
          <Strip
            snapToInterval={CARD + GAP}
            decelerationRate="fast"
            contentContainerStyle={styles.cards}
          >
            {rows.map((each) => (
              <PackageCard
                key={each.id}
                offer={each}
                isChosen={each.id === chosenId}
                onPress={() => setChosenId(each.id)}
              />
            ))}
          </Strip>
          <View style={styles.dots}>
            {rows.map(({ id }) => (
              <View key={id} style={[styles.dot, id === chosenId && styles.chosenDot]} />
            ))}
          </View>
          <Button
            large
            icon="flash"
            label={`Cargar ${chosen.energy}%`}
            onPress={() => passengerPlatformAlert('Orden de recarga', orderText(chosen))}
          />
        </View>
      )}
    </View>
  );
}

const orderText = ({ priceUsd, energy }: Package) =>
  `Se creará una orden por $${priceUsd} para acreditar ${energy}% de Energía, equivalentes a ${energy} días. El abono se acreditará cuando Pago Móvil TD confirme el pago.`;

interface CardProps {
  offer: Package;
  isChosen: boolean;
  onPress: () => void;
}

function PackageCard({ offer, isChosen, onPress }: CardProps) {
  const { styles, colors } = useThemed(sheet);
  const { energy, badge, label, priceUsd, originalPriceUsd } = offer;
  const former = displayedNumber(originalPriceUsd) ?? 0;
  const isReduced = former > (displayedNumber(priceUsd) ?? 0);
  const light = isChosen && styles.light;
  return (
    <Press
      aria-selected={isChosen}
      onLayout={useInSight(isChosen)}
      onPress={onPress}
      style={[styles.card, isChosen && styles.chosen]}
    >
      <View style={[styles.tile, isChosen && styles.chosenTile]}>
        <Icon name="flash" size={20} color={isChosen ? colors.onLime : colors.tealDark} />
      </View>
      <View style={[styles.words, useWordRoom(76)]}>
        <Text style={[styles.energy, light]}>{energy}%</Text>
        <Text style={[styles.note, light]}>{badge || label}</Text>
      </View>
      <View style={styles.prices}>
        <Text style={[styles.price, light]}>${priceUsd}</Text>
        {isReduced && <Text style={[styles.former, light]}>${former.toFixed(2)}</Text>}
      </View>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  choice: { gap: 12 },
  cards: { gap: GAP },
  card: {
    ...bordered(c),
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 11,
    width: CARD,
    minHeight: 88,
    padding: 14,
    borderRadius: radius.lg,
  },
  chosen: { borderColor: c.blue, backgroundColor: c.brandNavy },
  tile: {
    width: 38,
    height: 38,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  chosenTile: { backgroundColor: c.lime },
  words: { flex: 1, minWidth: 0 },
  energy: { fontFamily: fonts.black, fontSize: 22, color: c.text },
  note: { ...texts.note, color: c.muted },
  prices: { alignItems: 'flex-end' },
  price: { ...texts.section, color: c.text },
  former: { ...texts.note, textDecorationLine: 'line-through', color: c.muted },
  light: { color: c.white },
  dots: { flexDirection: 'row', justifyContent: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: c.line },
  chosenDot: { width: 20, backgroundColor: c.blue },
}));
