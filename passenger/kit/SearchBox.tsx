import { useState } from 'react';
import { TextInput, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

interface Props {
  value: string;
  onChangeText: (text: string) => void;
  placeholder?: string;
  onSubmit?: () => void;
  onClear?: () => void;
}

export function SearchBox({ value, onChangeText, placeholder, onSubmit, onClear }: Props) {
  const { styles, colors } = useThemed(sheet);
  const [isFocused, setIsFocused] = useState(false);
  return (
    <View style={[styles.box, isFocused && styles.focused]}>
      <Icon name="search" size={19} color={colors.muted} />
      <TextInput
        value={value}
        onChangeText={onChangeText}
        placeholder={placeholder || '¿A dónde quieres ir?'}
        placeholderTextColor={colors.muted}
        returnKeyType="search"
        onSubmitEditing={onSubmit}
        onFocus={() => setIsFocused(true)}
        onBlur={() => setIsFocused(false)}
        style={styles.input}
      />
      {value !== '' && (
        <Press
          accessibilityLabel="Limpiar búsqueda"
          hitSlop={10}
          onPress={onClear ?? (() => onChangeText(''))}
        >
          <Icon name="close-circle" size={20} color={colors.muted} />
        </Press>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  box: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 50,
    paddingHorizontal: 14,
    borderRadius: radius.md,
  },
  focused: { borderColor: c.navyLight },
  input: {
    flex: 1,
    minWidth: 0,
    height: 48,
    // The box shows the focus; a browser would draw a second frame.
    outlineStyle: 'solid',
    outlineWidth: 0,
    fontFamily: fonts.medium,
    fontSize: 15,
    color: c.text,
  },
}));
