import { useState } from 'react';
import {
  KeyboardAvoidingView,
  Pressable,
  ScrollView,
  StyleSheet,
  Text,
  TextInput,
  useWindowDimensions,
  View,
} from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { fonts } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';
import { keyboard } from '@/device/keyboard';
import { citiesForState, normalizeLocationName, VENEZUELA_STATES } from '@/domain/venezuelanPlaces';

interface Props {
  visible: boolean;
  selectedState: string;
  selectedCity: string;
  onClose: () => void;
  /** With `isTyped` the city is empty: the passenger writes it. The caller hides the picker. */
  onSelect: (state: string, city: string, isTyped: boolean) => void;
}

/** First the state, then one of its cities. */
export function RegistrationCityPicker({ visible, onClose, ...content }: Props) {
  const { height } = useWindowDimensions();
  function close() {
    keyboard.dismiss();
    onClose();
  }
  return (
    <SafeDialogModal
      visible={visible}
      transparent
      animationType="fade"
      contentOwnsInsets
      aria-label="Ciudad de inicio"
      onRequestClose={close}
    >
      {/* Before the backdrop: browsers focus the first element of a modal. */}
      <SafeAreaView pointerEvents="box-none" style={styles.front}>
        <KeyboardAvoidingView behavior="padding" pointerEvents="box-none" style={styles.centre}>
          <View accessibilityViewIsModal style={[styles.panel, { maxHeight: height * 0.84 }]}>
            {/* Mounted on each opening, so that it starts with the states. */}
            {visible && <Picker {...content} onClose={close} />}
          </View>
        </KeyboardAvoidingView>
      </SafeAreaView>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Cerrar selector de ciudad"
        tabIndex={-1}
        onPress={close}
        style={styles.backdrop}
      />
    </SafeDialogModal>
  );
}

function Picker({ selectedCity, onClose, onSelect }: Omit<Props, 'visible'>) {
  const [state, setState] = useState('');
  const [search, setSearch] = useState('');
  const [isSearching, setIsSearching] = useState(false);

  const wanted = normalizeLocationName(search);
  const options = (state ? citiesForState(state) : VENEZUELA_STATES).filter((name) =>
    normalizeLocationName(name).includes(wanted),
  );

  function showLevelOf(next: string) {
    keyboard.dismiss();
    setState(next);
    setSearch('');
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
          {/* Read out when the states give way to cities. */}
          <Text
            accessibilityRole="header"
            accessibilityLiveRegion="polite"
            maxFontSizeMultiplier={LARGEST_FRAME}
            style={styles.title}
          >
            {state ? `Ciudades de ${state}` : 'Selecciona tu estado'}
          </Text>
        </View>
        {!state && <RoundButton icon="close" label="Cerrar" onPress={onClose} />}
      </View>

      <View style={[styles.search, isSearching && styles.searching]}>
        <Icon name="search-outline" size={19} color={MUTED} />
        <TextInput
          accessibilityLabel={state ? 'Buscar ciudad o localidad' : 'Buscar estado'}
          placeholder={state ? 'Buscar ciudad o localidad' : 'Buscar estado'}
          placeholderTextColor={MUTED}
          value={search}
          onChangeText={setSearch}
          onFocus={() => setIsSearching(true)}
          onBlur={() => setIsSearching(false)}
          maxFontSizeMultiplier={LARGEST_FRAME}
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="search"
          style={styles.input}
        />
        {search !== '' && (
          <Press accessibilityLabel="Borrar búsqueda" hitSlop={12} onPress={() => setSearch('')}>
            <Icon name="close-circle" size={20} color={MUTED} />
          </Press>
        )}
      </View>

      <ScrollView
        key={state}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        style={styles.list}
      >
        {options.length === 0 && (
          <Text style={styles.empty}>
            {`No encontramos esa opción.${state ? ' Puedes escribir tu localidad manualmente.' : ''}`}
          </Text>
        )}
        {options.map((name) => {
          const isChosen = !!state && name === selectedCity;
          return (
            <Press
              key={name}
              aria-selected={isChosen}
              onPress={() => (state ? choose(name, false) : showLevelOf(name))}
              style={styles.row}
            >
              <Text style={styles.rowText}>{name}</Text>
              <Icon
                name={isChosen ? 'checkmark-circle' : 'chevron-forward'}
                size={isChosen ? 21 : 18}
                color={isChosen ? BLUE : MUTED}
              />
            </Press>
          );
        })}
      </ScrollView>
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

// Limits large text around the list, so that some names stay visible.
const LARGEST_FRAME = 1.4;

// The picker looks the same in every theme.
const NAVY = '#071E46';
const BLUE = '#0757E8';
const MUTED = '#5F7288';
const LINE = '#DCE5EF';

const styles = StyleSheet.create({
  fill: { flex: 1 },
  front: { flex: 1, zIndex: 1 },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: DIALOG_VEIL },
  centre: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: 16 },
  panel: {
    flexShrink: 1,
    width: '100%',
    maxWidth: 540,
    minHeight: 260,
    overflow: 'hidden',
    borderRadius: 24,
    backgroundColor: '#FFFFFF',
  },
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
  search: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    marginHorizontal: 18,
    paddingHorizontal: 13,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: LINE,
    backgroundColor: '#F7F9FC',
  },
  searching: { borderColor: BLUE },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    outlineStyle: 'solid',
    outlineWidth: 0,
    fontFamily: fonts.medium,
    fontSize: 15,
    color: NAVY,
  },
  list: { flexShrink: 1, marginTop: 8 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    minHeight: 50,
    marginHorizontal: 18,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: LINE,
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
