import { View } from 'react-native';

import { Card } from '@/core/ui/Card';
import { Choices } from '@/driver/home/kit/Choices';
import { SectionHead } from '@/driver/home/kit/SectionHead';
import { NothingYet } from '@/driver/kit/NothingYet';

import type { Movement } from './finance';
import { MovementRow } from './MovementRow';
import { FILTERS, fitsFilter, type MovementFilter } from './movements';

interface Props {
  movements: Movement[];
  filter: MovementFilter;
  onFilter: (filter: MovementFilter) => void;
  /** The id of the movement whose details are shown. */
  expanded: string | null;
  onExpand: (id: string | null) => void;
}

export function MovementsTab({ movements, filter, onFilter, expanded, onExpand }: Props) {
  const shown = movements.filter((movement) => fitsFilter(movement, filter));
  return (
    <>
      <SectionHead
        eyebrow="ACTIVIDAD FINANCIERA"
        title="Movimientos"
        side={`${shown.length} recientes`}
      />
      <Choices choices={FILTERS} chosen={filter} onChoose={onFilter} />
      <Card style={{ paddingVertical: 4 }}>
        {shown.length === 0 && (
          <NothingYet
            icon="swap-vertical-outline"
            title="Sin movimientos en esta vista"
            text="Se muestran los últimos 20 registros disponibles."
          />
        )}
        {shown.map((movement, index) => {
          const id = movement.id ?? `${index}`;
          const isOpen = id === expanded;
          return (
            <View key={id}>
              <MovementRow
                movement={movement}
                isFirst={index === 0}
                isOpen={isOpen}
                onPress={() => onExpand(isOpen ? null : id)}
              />
            </View>
          );
        })}
      </Card>
    </>
  );
}
