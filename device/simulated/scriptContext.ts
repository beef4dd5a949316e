/**
 * Loads modules as a new start of the app would: they find nothing of the former run but what the
 * phone itself keeps (stores, permissions, running location updates).
 *
 *     const { tracking } = freshContext(() => require('@/core/location/driverTracking'));
 */
export function freshContext<T>(load: () => T): T {
  const loaded: { modules?: T } = {};
  jest.isolateModules(() => {
    loaded.modules = load();
  });
  return loaded.modules as T;
}
