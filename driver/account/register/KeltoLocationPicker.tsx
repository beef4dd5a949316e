import { useState } from 'react';
import { Text } from 'react-native';

import { useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { PickerDialog, PickerList, PickerRow, SearchField } from '@/core/ui/SearchPicker';
import { normalizeLocationName } from '@/domain/venezuelanPlaces';

import { PickerHead, pickerSheet } from './PickerHead';
import { matchingPlaces } from './pickerSearch';

interface Props {
  title: string;
  items: readonly string[];
  selected: string;
  /** Whether the applicant may type a name that isn't in the list. */
  allowOther: boolean;
  onClose: () => void;
  /** Gets null if the applicant wants to type the name. The caller closes the picker. */
  onSelect: (name: string | null) => void;
}

/** Lets the applicant choose a state or a city. */
export function KeltoLocationPicker(props: Props) {
  const { title, items, selected, allowOther, onClose, onSelect } = props;
  const { styles, colors } = useThemed(pickerSheet);
  const [search, setSearch] = useState('');
  const names = matchingPlaces(items, search);
  const chosen = normalizeLocationName(selected);
  return (
    <PickerDialog visible title={title} closeLabel="Cerrar selector" onClose={onClose}>
      <PickerHead eyebrow="VENEZUELA" title={title} onClose={onClose} />
      <SearchField isReady placeholder="Buscar en la lista" value={search} onChange={setSearch} />
      <PickerList>
        {names.length === 0 && (
          <Text style={styles.empty}>No encontramos esa localidad en la lista.</Text>
        )}
        {names.map((name) => {
          const isChosen = normalizeLocationName(name) === chosen;
          return (
            <PickerRow
              key={name}
              aria-selected={isChosen}
              isChosen={isChosen}
              onPress={() => onSelect(name)}
            >
              <Text numberOfLines={1} style={styles.name}>
                {name}
              </Text>
            </PickerRow>
          );
        })}
      </PickerList>
      {allowOther && (
        <Press onPress={() => onSelect(null)} style={styles.other}>
          <Icon name="create-outline" size={20} color={colors.blueText} />
          <Text style={styles.otherText}>Otra ciudad / localidad (escribir)</Text>
        </Press>
      )}
    </PickerDialog>
  );
}
