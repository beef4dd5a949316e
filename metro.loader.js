/**
 * Runs in the page before the bundler's own loader. Makes a screen's script wait for those that it
 * needs, since it would otherwise run without them. A script that doesn't arrive is requested
 * again. The page (public/index.html) knows when, and tells the user.
 */
module.exports = function loadInOrder({ shared, needs }) {
  let load;
  Object.defineProperty(globalThis, '__loadBundleAsync', {
    get: () => load,
    set(loadOnce) {
      const loadSurely = (url) =>
        loadOnce(url).catch(() => globalThis.scriptIsThere(url).then(() => loadSurely(url)));
      const loadAll = async (url) => {
        const before = (needs[url] ?? []).map((index) => shared[index]);
        if (before.length > 0) {
          const link = { rel: 'preload', as: 'script', href: url };
          document.head.append(Object.assign(document.createElement('link'), link));
        }
        await Promise.all(before.map(loadSurely));
        await loadSurely(url);
      };
      load = (url) => globalThis.tellOfWaiting(loadAll(url));
    },
  });
};
