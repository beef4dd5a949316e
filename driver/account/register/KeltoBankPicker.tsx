import { useState } from 'react';
import { Text, View } from 'react-native';

import { useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Icon } from '@/core/ui/Icon';
import { PickerDialog, PickerList, PickerRow, SearchField } from '@/core/ui/SearchPicker';

import { PickerHead, pickerSheet } from './PickerHead';
import { matchingBanks } from './pickerSearch';

interface Props {
  selectedCode: string;
  onClose: () => void;
  /** The caller closes the picker. */
  onSelect: (code: string) => void;
}

/** Lets the applicant choose the bank that will receive their earnings. */
export function KeltoBankPicker({ selectedCode, onClose, onSelect }: Props) {
  const { styles, colors } = useThemed(pickerSheet);
  const [search, setSearch] = useState('');
  const banks = matchingBanks(search);
  const title = 'Selecciona tu banco';
  return (
    <PickerDialog visible title={title} closeLabel="Cerrar selector de bancos" onClose={onClose}>
      <PickerHead
        eyebrow="COBRO EN KELTO"
        title={title}
        text="Busca por nombre o código bancario"
        onClose={onClose}
      />
      <SearchField
        isReady
        label="Buscar bancos de Venezuela"
        placeholder="Ej. Banesco, BNC, 0102..."
        clearLabel="Limpiar búsqueda"
        value={search}
        onChange={setSearch}
      />
      <Text {...ANNOUNCED_NEWS} style={styles.count}>
        {`${banks.length} ${banks.length === 1 ? 'banco' : 'bancos'}`}
      </Text>
      <PickerList>
        {banks.length === 0 && (
          <Text style={styles.empty}>No encontramos ese banco. Revisa el nombre o código.</Text>
        )}
        {banks.map(({ code, name }) => (
          <PickerRow
            key={code}
            accessibilityRole="radio"
            aria-checked={code === selectedCode}
            isChosen={code === selectedCode}
            onPress={() => onSelect(code)}
          >
            <Icon name="business-outline" size={20} color={colors.tealDark} />
            <View style={styles.words}>
              <Text numberOfLines={2} style={styles.strong}>
                {name}
              </Text>
              <Text style={styles.note}>{`Código ${code}`}</Text>
            </View>
          </PickerRow>
        ))}
      </PickerList>
    </PickerDialog>
  );
}
