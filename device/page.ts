/** For capabilities that draw on a browser's page themselves. */
export const hasScreen = typeof document !== 'undefined';

export function element<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  className = '',
  text = '',
): HTMLElementTagNameMap[K] {
  const made = document.createElement(tag);
  if (className) made.className = className;
  if (text) made.textContent = text;
  return made;
}

export function addStyles(id: string, css: string): void {
  if (document.getElementById(id)) return;
  const styles = element('style', '', css);
  styles.id = id;
  document.head.append(styles);
}
