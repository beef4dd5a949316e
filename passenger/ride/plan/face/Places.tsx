import { useIsFocused } from 'expo-router';
import { ScrollView, Text, View, type ViewProps } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { keyboard } from '@/device/keyboard';

import { shortAddress } from '../../places';
import { usePlan, usePlanActions } from '../plannerContext';
import { wizardIsOpen } from '../steps';
import { type PlaceChip, placeShortcuts } from '../suggestions';

const ICONS: Record<PlaceChip['kind'], IconName> = {
  HOME: 'home-outline',
  WORK: 'briefcase-outline',
  RECENT: 'time-outline',
  CUSTOM: 'location-outline',
};

/** Shortcuts to the passenger's saved places and latest destination. */
export function PlaceChips() {
  const { styles, colors } = useThemed(sheet);
  const isFocused = useIsFocused();
  const isWizard = usePlan(wizardIsOpen);
  const { chooseSavedPlace } = usePlanActions();
  const savedPlaces = usePlan((state) => state.savedPlaces);
  const recent = usePlan((state) => state.recent);
  const chips = placeShortcuts({ savedPlaces, recent });
  if (chips.length === 0) return null;
  return (
    <View>
      <ScrollView
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        style={styles.strip}
        contentContainerStyle={styles.chips}
      >
        {chips.map((chip) => (
          <Press
            key={chip.id}
            onPress={() => {
              keyboard.dismiss();
              void chooseSavedPlace(chip);
            }}
            style={[styles.chip, chip.kind === 'RECENT' && styles.recent]}
          >
            <Icon name={ICONS[chip.kind]} size={16} color={colors.blueText} />
            <Text numberOfLines={1} style={styles.chipWord}>
              {shortAddress(chip.label, shortAddress(chip.address, 'Lugar guardado'))}
            </Text>
          </Press>
        ))}
      </ScrollView>
      {/* The list of places in the profile leads here, and "Borrar destino" moves the shortcuts up
          to where it was. A second tap on either must not choose another place. */}
      <FirstMoment of={`${isFocused} ${isWizard}`} />
    </View>
  );
}

/** Places that match the typed text. */
export function Suggestions({ onLayout }: Pick<ViewProps, 'onLayout'>) {
  const { styles, colors } = useThemed(sheet);
  const { chooseSuggestion } = usePlanActions();
  const suggestions = usePlan((state) => state.suggestions);
  if (suggestions.length === 0) return null;
  return (
    <View onLayout={onLayout} style={styles.list}>
      {suggestions.map((row, index) => {
        const { placeId, description, mainText, secondaryText } = row;
        const second = shortAddress(secondaryText);
        return (
          <Press
            key={placeId || `${description} ${index}`}
            onPress={() => {
              keyboard.dismiss();
              void chooseSuggestion(row);
            }}
            style={[styles.row, index > 0 && styles.divided]}
          >
            <Icon name="location-outline" size={19} color={colors.blueText} />
            <View style={styles.words}>
              <Text numberOfLines={1} style={styles.title}>
                {shortAddress(mainText, shortAddress(description, 'Punto en el mapa'))}
              </Text>
              {!!second && (
                <Text numberOfLines={1} style={styles.text}>
                  {second}
                </Text>
              )}
            </View>
            <Icon name="chevron-forward" size={17} color={colors.muted} />
          </Press>
        );
      })}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  strip: { flexGrow: 0 },
  chips: { gap: 8, paddingVertical: 2 },
  chip: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 44,
    maxWidth: 190,
    paddingHorizontal: 13,
    borderRadius: 22,
  },
  recent: { borderStyle: 'dashed' },
  chipWord: { flexShrink: 1, fontFamily: fonts.bold, fontSize: 12.5, color: c.text },
  list: {
    ...bordered(c),
    borderRadius: 16,
    overflow: 'hidden',
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 56,
    paddingHorizontal: 13,
    paddingVertical: 6,
  },
  divided: { borderTopWidth: 1, borderTopColor: c.line },
  words: { flex: 1, minWidth: 0 },
  title: { fontFamily: fonts.bold, fontSize: 13.5, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 12, color: c.muted },
}));
