/**
 * A whole drawing. `width` and `height` are the size of the picture that is made from it. `area` is
 * the space in which the parts were drawn, if it is another one.
 */
export function svg(width, height, body, attributes = {}, area = { width, height }) {
  const extra = Object.entries(attributes)
    .map(([key, value]) => ` ${key}="${value}"`)
    .join('');
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${area.width} ${area.height}"${extra}>
${body}
</svg>
`;
}

export const defs = (...parts) => `<defs>${parts.join('')}</defs>`;

/** A part, moved to x, y and scaled. */
export const place = (part, x, y, scale = 1) =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${part}</g>`;
