type Children = (Node | string)[];

export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
  ...children: Children
): HTMLElementTagNameMap[Tag] {
  const made = Object.assign(document.createElement(tag), properties);
  made.append(...children);
  return made;
}

const CLOSED_KEY = 'desk.closedGroups';
const closed = new Set<string>(JSON.parse(localStorage.getItem(CLOSED_KEY) ?? '[]'));

/**
 * A group of controls with a heading. It stays open or closed as it was left, even after a reload.
 */
export function group(title: string, ...children: Children): HTMLElement {
  const made = element(
    'details',
    { open: !closed.has(title) },
    element('summary', {}, title),
    element('div', { role: 'group', ariaLabel: title }, ...children),
  );
  made.addEventListener('toggle', () => {
    if (made.open) closed.delete(title);
    else closed.add(title);
    localStorage.setItem(CLOSED_KEY, JSON.stringify([...closed]));
  });
  return made;
}

export const button = (text: string, press: () => void) =>
  element('button', { type: 'button', onclick: press }, text);

export const choice = (text: string, select: HTMLElement) => element('label', {}, text, select);

interface Option {
  value: string;
  text: string;
}

export function select(options: Option[], value: string, choose: (value: string) => void) {
  const made = element(
    'select',
    { onchange: () => choose(made.value) },
    ...options.map((option) => element('option', option)),
  );
  made.value = value;
  return made;
}

/** Shows the current value. An open list stays open, because it is only touched after a change. */
export function showChoice(made: HTMLSelectElement, value: string | undefined): void {
  if (value && made.value !== value) made.value = value;
}

/** A few options, all of them visible. */
export function radios(
  name: string,
  options: Option[],
  value: string,
  choose: (value: string) => void,
) {
  const inputs = options.map((option) =>
    element('input', {
      type: 'radio',
      name,
      value: option.value,
      checked: option.value === value,
      onchange: () => choose(option.value),
    }),
  );
  const labels = inputs.map((input, index) =>
    element('label', {}, input, element('span', {}, options[index]?.text ?? '')),
  );
  return {
    row: element('div', { className: 'radios' }, ...labels),
    /** Shows the current value, without acting as if it had been chosen. */
    show(next: string) {
      for (const input of inputs) input.checked = input.value === next;
    },
  };
}
