import { HomeEmpty } from '../HomeEmpty';

interface Props {
  /** Whether a search, a filter or a trayecto limits the list. */
  filtered: boolean;
  onReset: () => void;
}

export const TrackingEmpty = ({ filtered, onReset }: Props) =>
  filtered ? (
    <HomeEmpty
      artwork="units"
      title="No hay unidades con este filtro"
      message="Muestra todas las unidades o selecciona otro trayecto."
      action="Mostrar todas"
      onAction={onReset}
    />
  ) : (
    <HomeEmpty
      artwork="units"
      title="No hay unidades transmitiendo"
      message="Aparecerán cuando los conductores inicien su recorrido."
      action="Actualizar"
      onAction={onReset}
    />
  );
