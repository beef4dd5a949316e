/** Which elements each key presses. Buttons and fields need no help. */
const PRESSED_BY: Record<string, string> = {
  Enter: '[role=link]:not([href])',
  ' ': ':is([role=checkbox], [role=radio], [role=switch], [role=tab]):not(button, input)',
};

/**
 * Makes keys press links, checkboxes and tabs in browsers. react-native-web draws them as plain
 * boxes and leaves these keys to the browser, which does nothing with them.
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
