// The boxes of a slide, read from its markup letter by letter, so that one can be filled without touching the others.

export interface SlideBox {
  start: number;
  end: number;
  /** The opening tag. */
  tag: string;
  cls: string;
  /** In percent of the slide. */
  left: number;
  top: number;
  width: number;
  height: number;
  inner: string;
}

const OPENING = /<div\b(?:[^>"']|"[^"]*"|'[^']*')*?\sdata-lumivex-box(?=[\s=>/])(?:[^>"']|"[^"]*"|'[^']*')*>/gi;

/** A box within a box isn't listed, and neither is one without a place or an end. */
export function slideBoxes(html: string): SlideBox[] {
  const found: SlideBox[] = [];
  OPENING.lastIndex = 0;
  for (let match = OPENING.exec(html); match; match = OPENING.exec(html)) {
    const [tag] = match;
    const inside = match.index + tag.length;
    const close = closingOf(html, inside);
    if (!close) continue;
    OPENING.lastIndex = close.end;
    const style = attributeOf(tag, 'style');
    const percent = (name: string) =>
      Number.parseFloat(
        new RegExp(`(?:^|;)\\s*${name}\\s*:\\s*(-?\\d+(?:\\.\\d+)?)%`, 'i').exec(style)?.[1] ?? '',
      );
    const [left, top, width, height] = ['left', 'top', 'width', 'height'].map(percent) as [
      ...[number, number, number, number],
    ];
    if ([left, top, width, height].some(Number.isNaN)) continue;
    const place = { start: match.index, end: close.end, left, top, width, height };
    found.push({ ...place, tag, cls: attributeOf(tag, 'class'), inner: html.slice(inside, close.start) });
  }
  return found;
}

function attributeOf(tag: string, name: string): string {
  const [, double, single] = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'i').exec(tag) ?? [];
  return double ?? single ?? '';
}

function closingOf(html: string, from: number): { start: number; end: number } | null {
  const tags = /<(\/?)div\b[^>]*>/gi;
  tags.lastIndex = from;
  let depth = 1;
  for (let tag = tags.exec(html); tag; tag = tags.exec(html)) {
    depth += tag[1] ? -1 : 1;
    if (depth === 0) return { start: tag.index, end: tag.index + tag[0].length };
  }
  return null;
}
