/** Which elements each key presses. Buttons and fields need no help. */
const PRESSED_BY: Record<string, string> = {
  Enter: '[role=link]:not([href])',
  ' ': ':is([role=checkbox], [role=radio], [role=switch], [role=tab]):not(button, input)',
};

/**
 * For browsers: react-native-web leaves these keys to the browser, which does nothing with them for the
 * plain boxes that it draws links, ticks and tabs with.
 */
export function pressByKeys(): void {
  // In the capture phase, since react-native-web stops some keys before they bubble up to the page.
  document.addEventListener(
    'keydown',
    (event) => {
      const target = event.target as HTMLElement;
      const pressed = PRESSED_BY[event.key];
      if (!pressed || event.repeat || !target.matches(pressed)) return;
      event.preventDefault(); // the space bar would scroll the page
      target.click();
    },
    { capture: true },
  );
}
