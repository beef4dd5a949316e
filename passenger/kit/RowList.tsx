import type { ReactElement, Ref } from 'react';
import { FlatList, RefreshControl, StyleSheet } from 'react-native';

import { useColors } from '@/core/theme/passengerTheme';

interface Props<Row> {
  ref?: Ref<FlatList<Row>>;
  /** The query that the rows come from. Pulling the list down repeats it. */
  query: { isRefetching: boolean; refetch: () => unknown };
  rows: readonly Row[];
  renderRow: (row: Row) => ReactElement;
  /** Shown above the rows. It scrolls with them. */
  header?: ReactElement;
  /** Shown if there are no rows. */
  empty: ReactElement;
}

/**
 * The list for a `Screen` that doesn't scroll itself. Only rows near the visible ones are rendered.
 */
export function RowList<Row extends { id: string }>(props: Props<Row>) {
  const colors = useColors();
  const { ref, query, rows, renderRow, header, empty } = props;
  return (
    <FlatList
      ref={ref}
      data={rows}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => renderRow(item)}
      // Render rows for five screen heights. With the usual 21, all of 200 rows would be kept up to
      // date.
      windowSize={5}
      ListHeaderComponent={header}
      ListEmptyComponent={empty}
      refreshControl={
        <RefreshControl
          refreshing={query.isRefetching}
          onRefresh={() => query.refetch()}
          tintColor={colors.teal}
          colors={[colors.teal]}
        />
      }
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.list}
      contentContainerStyle={styles.rows}
    />
  );
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  // Keeps the last row clear of the tab bar's raised button.
  rows: { gap: 10, paddingBottom: 34 },
});
