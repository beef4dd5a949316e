import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { Chip, ChipStrip } from '@/passenger/kit/Chips';
import { routeColor } from '@/passenger/kit/routeColors';
import { SearchBox } from '@/passenger/kit/SearchBox';
import { VehicleTypeIcon } from '@/passenger/maps/VehicleTypeIcon';

import type { UnitFilter } from './trackingRules';
import type { TrackingPage } from './useTracking';

const TYPES: { key: UnitFilter; label: string; vehicleType?: string }[] = [
  { key: 'all', label: 'Todas' },
  { key: 'favorites', label: 'Favoritas' },
  { key: 'cars', label: 'Carros', vehicleType: 'CARRO_PUESTO' },
  { key: 'busetas', label: 'Busetas', vehicleType: 'BUSETA' },
  { key: 'buses', label: 'Buses', vehicleType: 'AUTOBUS' },
];

interface Props {
  page: TrackingPage;
  onSearch: () => void;
}

export function TrackingFilters({ page, onSearch }: Props) {
  const { styles } = useThemed(sheet);
  const { routes, routeKey, chosen, filter } = page;
  const dot = (color: string) => <View style={[styles.dot, { backgroundColor: color }]} />;
  return (
    <View style={styles.filters}>
      <SearchBox
        value={page.search}
        onChangeText={page.setSearch}
        onSubmit={onSearch}
        placeholder="Ruta, unidad o placa"
      />
      <Text style={styles.caption}>RUTA</Text>
      <ChipStrip>
        <Chip label="Todas" isChosen={routeKey === ''} onPress={() => page.chooseRoute('')} />
        {routes.map(({ id, code, color, activeUnits }) => (
          <Chip
            key={id}
            label={code}
            count={activeUnits || undefined}
            isChosen={id === chosen?.id}
            picture={(ink) => dot(id === chosen?.id ? ink : routeColor(color))}
            onPress={() => page.chooseRoute(id)}
          />
        ))}
      </ChipStrip>
      <ChipStrip>
        {TYPES.map(({ key, label, vehicleType }) => (
          <Chip
            key={key}
            label={label}
            isChosen={key === filter}
            picture={(ink) =>
              vehicleType ? (
                <VehicleTypeIcon vehicleType={vehicleType} size={16} color={ink} />
              ) : (
                <Icon name={key === 'all' ? 'grid' : 'star'} size={14} color={ink} />
              )
            }
            onPress={() => page.setFilter(key)}
          />
        ))}
      </ChipStrip>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  filters: { gap: 9 },
  caption: { ...texts.eyebrow, marginBottom: -4, color: c.muted },
  dot: { width: 9, height: 9, borderRadius: 5 },
}));
