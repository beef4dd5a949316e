import { HomeEmpty } from '../HomeEmpty';

type Filter = 'all' | 'favorites' | 'nearby' | 'active';

interface Props {
  filter: Filter;
  /** What was searched for. */
  query: string;
  onReset: () => void;
}

function wordsFor(filter: Filter, query: string): [title: string, message: string] {
  if (filter === 'favorites') {
    return [
      'Aún no guardaste trayectos',
      'Toca el corazón de un trayecto para tenerlo siempre a mano.',
    ];
  }
  if (query) {
    return ['No encontramos ese trayecto', 'Prueba buscando por sector, destino o código.'];
  }
  if (filter === 'nearby') {
    return [
      'No encontramos trayectos cercanos',
      'Puedes revisar todos los trayectos mientras aparecen unidades dentro de tu zona.',
    ];
  }
  return filter === 'active'
    ? [
        'No hay trayectos en circulación',
        'Los trayectos aparecerán aquí cuando sus unidades comiencen a transmitir.',
      ]
    : [
        'No hay trayectos disponibles',
        'Cuando el administrador publique los trayectos aparecerán aquí.',
      ];
}

/** Takes the place of an empty list of trayectos. No screen uses this. */
export function RouteModuleEmpty({ filter, query, onReset }: Props) {
  const [title, message] = wordsFor(filter, query);
  return (
    <HomeEmpty
      artwork="routes"
      title={title}
      message={message}
      action={filter !== 'all' || query ? 'Ver todos los trayectos' : 'Actualizar'}
      onAction={onReset}
    />
  );
}
