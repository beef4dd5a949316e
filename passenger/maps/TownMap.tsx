import { memo, useDeferredValue, useState } from 'react';

import type { TrackedUnit } from '@/domain/corridors';

import { LiveVehicleMarker } from './LiveVehicleMarker';
import { DEFAULT_REGION } from './mapRegions';
import { MapView } from './MapView';

interface Props {
  units: readonly TrackedUnit[];
}

/** The town with its vehicles. It brings the map along: screens load it late. */
export default function TownMap({ units }: Props) {
  const [chosen, setChosen] = useState('');
  // A finger never waits for the news of all vehicles.
  const driving = useDeferredValue(units);
  return (
    <MapView
      style={{ flex: 1 }}
      initialRegion={DEFAULT_REGION}
      rotateEnabled={false}
      accessibilityLabel="Mapa de unidades"
      onPress={() => setChosen('')}
    >
      {driving.map((unit) => (
        <ChoosableVehicle
          key={unit.id}
          unit={unit}
          selected={unit.id === chosen}
          onChoose={setChosen}
        />
      ))}
    </MapView>
  );
}

interface VehicleProps {
  unit: TrackedUnit;
  selected: boolean;
  onChoose: (id: string) => void;
}

const ChoosableVehicle = memo(function ChoosableVehicle({
  unit,
  selected,
  onChoose,
}: VehicleProps) {
  const [choose] = useState(() => () => onChoose(unit.id));
  return <LiveVehicleMarker unit={unit} selected={selected} onPress={choose} />;
});
