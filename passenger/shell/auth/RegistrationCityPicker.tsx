import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { fonts } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import {
  LARGEST_FRAME,
  PickerDialog,
  PickerList,
  PickerRow,
  SearchField,
} from '@/core/ui/SearchPicker';
import { texts } from '@/core/ui/texts';
import { keyboard } from '@/device/keyboard';
import { citiesForState, normalizeLocationName, VENEZUELA_STATES } from '@/domain/venezuelanPlaces';

interface Props {
  visible: boolean;
  selectedState: string;
  selectedCity: string;
  onClose: () => void;
  /**
   * If `isTyped`, the city is empty and the passenger types it in. The caller has to hide the
   * picker.
   */
  onSelect: (state: string, city: string, isTyped: boolean) => void;
}

/** The passenger chooses a state, and then one of its cities. */
export const RegistrationCityPicker = ({ visible, onClose, ...content }: Props) => (
  <PickerDialog
    visible={visible}
    title="Ciudad de inicio"
    closeLabel="Cerrar selector de ciudad"
    colors={COLORS}
    onClose={onClose}
  >
    <Picker {...content} onClose={onClose} />
  </PickerDialog>
);

function Picker({ selectedCity, onClose, onSelect }: Omit<Props, 'visible'>) {
  const [state, setState] = useState('');
  const [search, setSearch] = useState('');

  const wanted = normalizeLocationName(search);
  const options = (state ? citiesForState(state) : VENEZUELA_STATES).filter((name) =>
    normalizeLocationName(name).includes(wanted),
  );

  function showLevelOf(next: string) {
    keyboard.dismiss();
    setState(next);
    setSearch('');
  }
  function close() {
    keyboard.dismiss();
    onClose();
  }
  function choose(city: string, isTyped: boolean) {
    keyboard.dismiss();
    onSelect(state, city, isTyped);
  }

  return (
    <>
      <View style={styles.header}>
        {!!state && (
          <RoundButton icon="arrow-back" label="Volver a estados" onPress={() => showLevelOf('')} />
        )}
        <View style={styles.fill}>
          <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.eyebrow}>
            REGISTRO KELTO · VENEZUELA
          </Text>
          {/* A live region, so that the change from states to cities is read aloud. */}
          <Text
            accessibilityRole="header"
            accessibilityLiveRegion="polite"
            maxFontSizeMultiplier={LARGEST_FRAME}
            style={styles.title}
          >
            {state ? `Ciudades de ${state}` : 'Selecciona tu estado'}
          </Text>
        </View>
        {!state && <RoundButton icon="close" label="Cerrar" onPress={close} />}
      </View>

      <SearchField
        placeholder={state ? 'Buscar ciudad o localidad' : 'Buscar estado'}
        value={search}
        colors={COLORS}
        onChange={setSearch}
      />

      <PickerList key={state}>
        {options.length === 0 && (
          <Text style={styles.empty}>
            No encontramos esa opción. Puedes escribir tu localidad manualmente.
          </Text>
        )}
        {options.map((name) => {
          const isChosen = !!state && name === selectedCity;
          return (
            <PickerRow
              key={name}
              aria-selected={isChosen}
              isChosen={isChosen}
              colors={COLORS}
              onPress={() => (state ? choose(name, false) : showLevelOf(name))}
            >
              <Text style={styles.rowText}>{name}</Text>
            </PickerRow>
          );
        })}
      </PickerList>
      {!!state && (
        <Press onPress={() => choose('', true)} style={styles.other}>
          <Icon name="create-outline" size={20} color={BLUE} />
          <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.otherText}>
            Otra ciudad o localidad (escribir)
          </Text>
          <Icon name="arrow-forward-outline" size={18} color={BLUE} />
        </Press>
      )}
    </>
  );
}

interface RoundButtonProps {
  icon: IconName;
  label: string;
  onPress: () => void;
}

function RoundButton({ icon, label, onPress }: RoundButtonProps) {
  return (
    <Press accessibilityLabel={label} onPress={onPress} style={styles.round}>
      <Icon name={icon} size={21} color={NAVY} />
    </Press>
  );
}

// The picker looks the same in every theme.
const NAVY = '#071E46';
const BLUE = '#0757E8';
const MUTED = '#5F7288';
const LINE = '#DCE5EF';
const COLORS = {
  text: NAVY,
  muted: MUTED,
  line: LINE,
  blueText: BLUE,
  surface: '#FFFFFF',
  surfaceAlt: '#F7F9FC',
};

const styles = StyleSheet.create({
  fill: { flex: 1 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 18, paddingBottom: 12 },
  eyebrow: { ...texts.eyebrow, color: MUTED },
  title: { ...texts.title, color: NAVY },
  round: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: '#EEF4FF',
  },
  rowText: { flex: 1, fontFamily: fonts.medium, fontSize: 15, color: NAVY },
  empty: {
    padding: 24,
    fontFamily: fonts.medium,
    fontSize: 14,
    lineHeight: 20,
    textAlign: 'center',
    color: MUTED,
  },
  other: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 56,
    paddingHorizontal: 18,
    paddingVertical: 10,
    borderTopWidth: 1,
    borderTopColor: LINE,
    backgroundColor: '#EEF4FF',
  },
  otherText: { flex: 1, ...texts.strong, color: BLUE },
});
