// A diagram's shapes for a model that links them or proposes the next one.
import { oneLine } from '#shared/text/one-line.ts';
import { listIn, objectIn } from '#shared/values/given.ts';

export interface DiagramShape {
  id: string;
  label: string;
  shape: string;
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface DiagramLink {
  from: string;
  to: string;
}

export interface NextShape {
  label: string;
  shape: string;
}

const CONNECT_MAX_SHAPES = 40;
/**
 * The answer's schema and `readNext` both use this list, so what the model may choose and what is
 * accepted stay the same.
 */
export const NEXT_SHAPES = [
  'round-rectangle',
  'rectangle',
  'ellipse',
  'diamond',
  'cylinder',
  'document',
] as const;

/**
 * The first shape with an id wins, so an id means one shape in the prompt and in the links that
 * come back. The cut to 40 comes before the checks: entries without an id or with a repeated one
 * use up places too.
 */
export function cleanShapes(raw: unknown): DiagramShape[] {
  const shapes = new Map<string, DiagramShape>();
  for (const entry of listIn(raw).slice(0, CONNECT_MAX_SHAPES)) {
    const shape = objectIn(entry);
    const id = clip(shape.id, 40);
    // A missing value gives NaN, and `NaN || 0` is 0, so no NaN reaches the prompt.
    const number = (value: unknown) => Number(value) || 0;
    if (!id || shapes.has(id)) continue;
    shapes.set(id, {
      id,
      label: clip(shape.label, 80),
      shape: clip(shape.shape, 40),
      x: number(shape.x),
      y: number(shape.y),
      w: number(shape.w),
      h: number(shape.h),
    });
  }
  return [...shapes.values()];
}

/** Null when the reply holds no links at all. */
export function readLinks(reply: string, shapes: readonly DiagramShape[]): DiagramLink[] | null {
  const { links } = objectIn(parsed(reply));
  // A list that is there but has no usable link gives an empty array instead, so callers can tell
  // the two apart.
  if (!Array.isArray(links)) return null;
  const ids = new Set(shapes.map(({ id }) => id));
  const kept = new Map<string, DiagramLink>();
  for (const entry of links) {
    const link = objectIn(entry);
    const [from, to] = [String(link.from ?? ''), String(link.to ?? '')];
    // The key keeps the direction: a to b told twice is one link, b to a is another.
    if (from !== to && ids.has(from) && ids.has(to)) kept.set(`${from}\n${to}`, { from, to });
  }
  return [...kept.values()];
}

export function nextInput(
  shapes: readonly DiagramShape[],
  links: readonly DiagramLink[],
  picked: unknown,
  pageText: unknown,
): string {
  // The links may come straight from a request, so one that leads to a shape not listed here gets
  // no line.
  const ids = new Set(shapes.map(({ id }) => id));
  return [
    '<page_text>',
    clip(pageText, 1500) || '(none)',
    '</page_text>',
    '<shapes>',
    ...shapes.map(
      ({ id, shape, label, x, y, w, h }) => `- ${id} | ${shape} | "${label}" | x=${x} y=${y} w=${w} h=${h}`,
    ),
    '</shapes>',
    '<links>',
    ...links.filter(({ from, to }) => ids.has(from) && ids.has(to)).map(({ from, to }) => `- ${from} -> ${to}`),
    '</links>',
    `<picked>${clip(picked, 40)}</picked>`,
  ].join('\n');
}

export function readNext(reply: string): NextShape | null {
  const answer = objectIn(parsed(reply));
  const label = clip(answer.label, 60);
  // `none` wins over a label that was given along with it.
  if (answer.none || !label) return null;
  return { label, shape: NEXT_SHAPES.find((shape) => shape === answer.shape) ?? 'round-rectangle' };
}

function parsed(reply: string): unknown {
  // Takes off a code fence, with or without `json` after it. Other words around the JSON make the
  // parse fail, which gives null.
  const text = reply
    .trim()
    .replace(/^```(?:json)?\s*/i, '')
    .replace(/```$/, '')
    .trim();
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function clip(value: unknown, most: number): string {
  return typeof value === 'string' ? oneLine(value).slice(0, most) : '';
}
