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

/** One group of the control, under its own heading. */
export const group = (title: string, ...children: Children) =>
  element('fieldset', {}, element('legend', {}, title), ...children);

export const button = (text: string, press: () => void) =>
  element('button', { type: 'button', onclick: press }, text);

export const choice = (text: string, select: HTMLElement) => element('label', {}, text, select);

export function select(
  options: { value: string; text: string }[],
  value: string,
  choose: (value: string) => void,
) {
  const made = element(
    'select',
    { onchange: () => choose(made.value) },
    ...options.map((option) => element('option', option)),
  );
  made.value = value;
  return made;
}

/** A few choices, all of them in sight. */
export function radios(
  name: string,
  options: { value: string; text: string }[],
  value: string,
  choose: (value: string) => void,
) {
  const made = options.map((option) =>
    element(
      'label',
      {},
      element('input', {
        type: 'radio',
        name,
        value: option.value,
        checked: option.value === value,
        onchange: () => choose(option.value),
      }),
      element('span', {}, option.text),
    ),
  );
  return element('div', { className: 'radios' }, ...made);
}
