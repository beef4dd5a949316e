/**
 * Loads modules as a restart of the app would. They find nothing of the previous run except what
 * the phone itself keeps (stores, permissions, running location updates).
 *
 *     const { trackedUnit } = freshContext(() => require('@/core/location/driverTracking'));
 */
export function freshContext<T>(load: () => T): T {
  const loaded: { modules?: T } = {};
  jest.isolateModules(() => {
    loaded.modules = load();
  });
  return loaded.modules as T;
}
