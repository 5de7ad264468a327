/**
 * How bright a colour is, from 0 for black to 1 for white, as the accessibility guidelines count it. What isn't six
 * hexadecimal digits, with or without "#", is as bright as white.
 */
export function relativeLuminance(hexColour: string): number {
  const [, ...parts] = /^#?([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(hexColour) ?? [];
  if (!parts.length) return 1;
  const [red, green, blue] = parts.map((part) => {
    const share = Number.parseInt(part, 16) / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
}
