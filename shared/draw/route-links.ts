// Finds the way of links that only name the shapes they join:
//   <div data-lx-shape="pill" data-lx-key="start" …>   <div data-lx-line data-lx-line-from-el="start" data-lx-line-to-el="end">
import { ELEMENT_ID_ATTR, ELEMENT_ID_PATTERN } from '../page/element-id.ts';
import { LINE_ATTRS, SITES, writePoint } from '../page/format/drawing-values.ts';
import { skipElement, TagReader } from '../page/markup-tags.ts';
import { bestSites, type DrawnLink, type LinkRoute } from './best-sites.ts';
import { type CanvasRect, siteCentre } from './canvas-geometry.ts';
import { type Connector, elbowWaypoints } from './connector.ts';
import { connectorMarkup } from './connector-markup.ts';
import { attributeIn, withAttribute } from './tag-text.ts';

/**
 * Links whose shapes aren't both there go. What has its way already keeps it, unless `reroute` asks for another. A link may
 * name the sides that it joins, and its colour and weight.
 */
export function routeLinks(
  html: string,
  { idPrefix, reroute }: { idPrefix: string; reroute: boolean },
): string {
  // Positions in the edits refer to the html as it came in, so nothing is changed until the
  // reading is done.
  const edits: Edit[] = [];
  let canvas: Canvas | null = null;
  let count = 0;
  const tags = new TagReader(html);
  while (tags.next()) {
    if (tags.kind !== 'open' || tags.name !== 'div') continue;
    const place = { start: tags.start, end: tags.end };
    const tag = html.slice(place.start, place.end);
    if (/\sdata-lx-draw[\s=>]/i.test(tag)) {
      // A new drawing ends the one before it. Links wait until then, so a link may name a shape
      // that is written after it.
      if (canvas) edits.push(...routed(canvas, reroute));
      canvas = { aspect: aspectOf(tag), shapes: [], links: [] };
    } else if (canvas && attributeIn(tag, 'data-lx-shape') !== null) {
      // The count runs on through all drawings of the html, so no number is given twice: with the
      // prefix s they are s-1, s-2, s-3.
      canvas.shapes.push({ ...place, tag, rect: rectOf(tag), id: `${idPrefix}-${++count}` });
    } else if (canvas && new RegExp(`\\s${LINE_ATTRS.kind}[\\s=>]`, 'i').test(tag)) {
      const after = html.slice(place.end, place.end + 200);
      const end = skipElement(tags);
      canvas.links.push({ ...place, tag, whole: end < 0 ? place.end : end, hasArt: /^\s*<svg\b/i.test(after) });
      if (end < 0) break;
    }
  }
  if (canvas) edits.push(...routed(canvas, reroute));
  // From the last edit to the first: a change at 500 leaves the position 100 right, while the
  // other order would shift what follows.
  return edits
    .sort((a, b) => b.start - a.start)
    .reduce((text, { start, end, by }) => text.slice(0, start) + by + text.slice(end), html);
}

interface Edit {
  start: number;
  end: number;
  by: string;
}

interface TagPlace {
  start: number;
  end: number;
  tag: string;
}

interface Canvas {
  aspect: number;
  shapes: (TagPlace & { rect: CanvasRect; id: string })[];
  /** `whole` is where the link's element ends. */
  links: (TagPlace & { whole: number; hasArt: boolean })[];
}

/**
 * Turns the links of one drawing into edits. Shapes get their ids first, because links are written
 * with ids in place of keys. Without links nothing changes, so the shapes get no ids either.
 */
function routed({ aspect, shapes, links }: Canvas, reroute: boolean): Edit[] {
  if (!links.length) return [];
  const edits: Edit[] = [];
  const named = shapes.map((shape) => {
    const written = attributeIn(shape.tag, ELEMENT_ID_ATTR);
    // Ids go into further markup.
    const own = written && ELEMENT_ID_PATTERN.test(written) ? written : null;
    if (!own) {
      edits.push({ ...shape, by: withAttribute(shape.tag, ELEMENT_ID_ATTR, shape.id) });
    }
    return { id: own || shape.id, key: attributeIn(shape.tag, 'data-lx-key'), rect: shape.rect };
  });
  const drawn: DrawnLink[] = [];
  for (const link of links) {
    // A key or an id may be named, and the first shape that matches wins. Without the null check,
    // a link that lacks the attribute would match a shape that has no key.
    const [from, to] = [LINE_ATTRS.fromEl, LINE_ATTRS.toEl].map((name) => {
      const wanted = attributeIn(link.tag, name);
      return named.find(({ id, key }) => wanted !== null && (key === wanted || id === wanted));
    });
    if (!from || !to) {
      // A free line stands where it stands.
      if (!attributeIn(link.tag, LINE_ATTRS.from)) edits.push({ start: link.start, end: link.whole, by: '' });
      continue;
    }
    if (link.hasArt && !reroute) continue;
    const others = named.filter((shape) => shape !== from && shape !== to).map(({ rect }) => rect);
    // Stated sides count only for a link that has no picture yet. A drawn one may carry the sides
    // that an earlier run wrote into it, and obeying those would make a reroute choose the same
    // again.
    const route =
      (link.hasArt ? null : statedRoute(link.tag, from.rect, to.rect)) ??
      bestSites(from.rect, to.rect, others, drawn, aspect, { from: from.id, to: to.id });
    drawn.push({ points: route.points, ends: [`${from.id}:${route.from}`, `${to.id}:${route.to}`] });
    const connector: Connector = {
      kind: 'elbow',
      from: { at: siteCentre(from.rect, route.from), site: route.from, el: from.id },
      to: { at: siteCentre(to.rect, route.to), site: route.to, el: to.id },
      startCap: 'none',
      endCap: 'fill-arrow',
    };
    // The number keeps two links between the same shapes apart: a-b-1, then a-b-2.
    const { style, svg } = connectorMarkup(
      connector,
      aspect,
      `${from.id}-${to.id}-${drawn.length}`,
      ...lookOf(link.tag),
    );
    const attributes: [name: string, value: string][] = [
      [LINE_ATTRS.kind, connector.kind],
      [LINE_ATTRS.from, writePoint(connector.from.at)],
      [LINE_ATTRS.to, writePoint(connector.to.at)],
      [LINE_ATTRS.fromEl, from.id],
      [LINE_ATTRS.toEl, to.id],
      [LINE_ATTRS.fromSite, route.from],
      [LINE_ATTRS.toSite, route.to],
      [LINE_ATTRS.endCap, connector.endCap],
      ['style', style],
    ];
    // withAttribute finds only quoted values, so a bare data-lx-line would be left in the tag
    // beside the written one. Longer names such as data-lx-line-from-el don't match here.
    const bare = link.tag.replace(/\sdata-lx-line(?=[\s>])(?!\s*=)/i, '');
    const tag = attributes.reduce((text, [name, value]) => withAttribute(text, name, value), bare);
    edits.push({ start: link.start, end: link.whole, by: `${tag}${svg}</div>` });
  }
  return edits;
}

/**
 * Both sides must be stated with names from SITES; with one missing, the choice falls to
 * bestSites.
 */
function statedRoute(tag: string, from: CanvasRect, to: CanvasRect): LinkRoute | null {
  const [start, end] = [LINE_ATTRS.fromSite, LINE_ATTRS.toSite].map((name) => {
    const stated = attributeIn(tag, name);
    return SITES.find((site) => site === stated);
  });
  if (!start || !end) return null;
  const ends = [
    { at: siteCentre(from, start), site: start },
    { at: siteCentre(to, end), site: end },
  ] as const;
  return { from: start, to: end, points: elbowWaypoints(...ends) };
}

function lookOf(tag: string): [colour: string | undefined, weight: number | undefined] {
  const [colour, weight] = [LINE_ATTRS.colour, LINE_ATTRS.weight].map((name) => attributeIn(tag, name) ?? '');
  // The colour goes on to connectorMarkup: #1a73e8 or rgb(0, 0, 0) passes, a quote or a semicolon
  // drops it. A weight that is empty, zero or no number becomes undefined.
  return [/^[\w#(),.%\s-]+$/.test(colour!) ? colour : undefined, Number(weight) || undefined];
}

function aspectOf(tag: string): number {
  const [, width, height = '1'] =
    /(?:^|;)\s*aspect-ratio\s*:\s*([\d.]+)\s*(?:\/\s*([\d.]+))?/i.exec(attributeIn(tag, 'style') ?? '') ?? [];
  // 16 / 9 gives 1.78 and a lone 2 gives 2; without a ratio the division is NaN, and 16 / 7 is
  // taken.
  return Number(width) / Number(height) || 16 / 7;
}

function rectOf(tag: string): CanvasRect {
  const style = attributeIn(tag, 'style') ?? '';
  const [left, top, width, height] = ['left', 'top', 'width', 'height'].map((name) => pctOf(style, name) || 0);
  return { left: left!, top: top!, width: width!, height: height! };
}

function pctOf(style: string, property: string): number {
  // The start or a semicolon must come before the name, or max-width would be read as width.
  return Number(new RegExp(`(?:^|;)\\s*${property}\\s*:\\s*(-?[\\d.]+)%`, 'i').exec(style)?.[1] ?? Number.NaN);
}
