import { Text, View } from 'react-native';

import { useThemed } from '@/core/theme/driverTheme';
import { PickerDialog, PickerList, PickerRow } from '@/core/ui/SearchPicker';
import { LICENSE_GRADES } from '@/domain/driverApplication';

import { PickerHead, pickerSheet } from './PickerHead';

interface Props {
  selected: string;
  onClose: () => void;
  /** The caller closes the dialog. */
  onSelect: (grade: string) => void;
}

export function LicenseGradeDialog({ selected, onClose, onSelect }: Props) {
  const { styles } = useThemed(pickerSheet);
  const title = 'Grado de licencia';
  return (
    <PickerDialog visible title={title} closeLabel="Cerrar selector de licencia" onClose={onClose}>
      <PickerHead eyebrow="POSTULACIÓN KELTO" title={title} onClose={onClose} />
      <PickerList>
        {LICENSE_GRADES.map(({ value, label, note }) => (
          <PickerRow
            key={value}
            accessibilityRole="radio"
            aria-checked={value === selected}
            isChosen={value === selected}
            otherIcon="ellipse-outline"
            onPress={() => onSelect(value)}
          >
            <View style={styles.words}>
              <Text style={styles.strong}>{label}</Text>
              <Text style={styles.note}>{note}</Text>
            </View>
          </PickerRow>
        ))}
        <Text style={[styles.note, styles.foot]}>
          Kelto comprobará el grado y la vigencia con las fotografías de tu licencia antes de
          aprobarte.
        </Text>
      </PickerList>
    </PickerDialog>
  );
}
