import type { ReactElement, Ref } from 'react';
import { FlatList, RefreshControl, StyleSheet } from 'react-native';

import { useColors } from '@/core/theme/passengerTheme';

interface Props<Row> {
  ref?: Ref<FlatList<Row>>;
  /** Where the rows come from: pulling the list down asks again. */
  query: { isRefetching: boolean; refetch: () => unknown };
  rows: readonly Row[];
  renderRow: (row: Row) => ReactElement;
  /** Stands above the rows and scrolls with them. */
  header?: ReactElement;
  /** Stands in place of no rows. */
  empty: ReactElement;
}

/** The list of a `Screen` that doesn't scroll itself. Only the rows in sight are drawn. */
export function RowList<Row extends { id: string }>(props: Props<Row>) {
  const colors = useColors();
  const { ref, query, rows, renderRow, header, empty } = props;
  return (
    <FlatList
      ref={ref}
      data={rows}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => renderRow(item)}
      // Rows are drawn for five screen heights. With the usual 21 all of 200 rows would be kept up to date.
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
  rows: { gap: 10, paddingBottom: 24 },
});
