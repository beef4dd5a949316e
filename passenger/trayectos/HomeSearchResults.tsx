/*
 * Turns a typed query and the routes already found for it into a results card: a status line, a
 * few route cards and a link to the full list. It does no searching itself, and the parent decides
 * when `loading` is true. The full list gets the trimmed query as its `q` parameter.
 */
import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { RouteCard, type RouteRow } from '@/passenger/kit/RouteCard';
import { TextLink } from '@/passenger/kit/TextLink';

interface Props {
  query: string;
  routes: readonly RouteRow[];
  loading: boolean;
  onClose: () => void;
}

/**
 * Compared with the trimmed text, so a single letter with spaces around it still shows nothing.
 */
const SHORTEST_QUERY = 2;
/**
 * With 6 routes, the status says 6, four cards are drawn and the link appears. With exactly 4,
 * there is no link.
 */
const SHOWN = 4;

/** The trayectos that match what the passenger is typing. No screen uses this. */
export function HomeSearchResults({ query, routes, loading, onClose }: Props) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const words = query.trim();
  // Must stay below the hooks: React needs the same hooks in the same order on each render, and
  // the query's length changes as the passenger types.
  if (words.length < SHORTEST_QUERY) return null;

  const count = routes.length;
  const found = count === 1 ? 'trayecto encontrado' : 'trayectos encontrados';
  // `loading` is tested first, so while it's true neither a count nor "Sin coincidencias" shows,
  // even if `routes` still holds rows.
  const status = loading
    ? 'Buscando trayectos…'
    : count > 0
      ? `${count} ${found}`
      : 'Sin coincidencias';
  return (
    <Card style={styles.panel}>
      <View style={styles.head}>
        <View style={styles.texts}>
          <Text style={styles.eyebrow}>RESULTADOS</Text>
          <Text style={styles.status}>{status}</Text>
        </View>
        <Press accessibilityLabel="Cerrar resultados" onPress={onClose} style={styles.close}>
          <Icon name="close" size={20} color={colors.muted} />
        </Press>
      </View>
      {!loading && count === 0 && (
        <Text style={styles.hint}>Prueba con el sector, destino, zona o código del trayecto.</Text>
      )}
      {!loading &&
        routes.slice(0, SHOWN).map((route) => <RouteCard key={route.id} route={route} />)}
      {!loading && count > SHOWN && (
        <TextLink
          label="Ver todos los resultados"
          onPress={() =>
            router.push({ pathname: '/passenger/(tabs)/routes', params: { q: words } })
          }
        />
      )}
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  panel: { gap: 8 },
  head: { flexDirection: 'row', alignItems: 'center' },
  texts: { flex: 1 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  status: { ...texts.strong, color: c.text },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  hint: { ...texts.body, color: c.muted },
}));
