/**
 * A line on a slide or in a drawing: a box whose attributes say how it runs and looks, with its drawing inside. The box
 * lets the pointer through; a broad invisible line above the drawing takes it.
 */
import {
  type Connector,
  type ConnectorEnd,
  type ConnKind,
  layout,
  lineOfKind,
} from '#shared/draw/connector.ts';
import { type LineLook, lineArt, PLAIN_LINE } from '#shared/draw/line-art.ts';
import { rounded } from '#shared/draw/shape-paths.ts';
import { writeStyle } from '#shared/page/dom/written-style.ts';
import { isElementIdAttr, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import {
  DASH_STYLES,
  LINE_ATTRS,
  LINE_KINDS,
  readCap,
  readPoint,
  SITES,
  writePoint,
} from '#shared/page/format/drawing-values.ts';
import { LINE_HIT_KIND } from '../../core/frame/runtime-chrome.ts';
import { generateVeskaruneId } from '../../core/identity/element-ids.ts';
import { aspectOf } from './canvas-places.ts';

export function isConnector(el: Element): boolean {
  return el.hasAttribute(LINE_ATTRS.kind);
}

/** Null for a box that says no kind or lacks an end. */
export function readConnector(box: Element): Connector | null {
  const kind = LINE_KINDS.find((name) => name === box.getAttribute(LINE_ATTRS.kind));
  const from = readEnd(box, LINE_ATTRS.from, LINE_ATTRS.fromSite, LINE_ATTRS.fromEl);
  const to = readEnd(box, LINE_ATTRS.to, LINE_ATTRS.toSite, LINE_ATTRS.toEl);
  if (!kind || !from || !to) return null;
  const [startCap, endCap] = [LINE_ATTRS.startCap, LINE_ATTRS.endCap].map((name) =>
    readCap(box.getAttribute(name)),
  );
  return { kind, from, to, startCap: startCap!, endCap: endCap! };
}

/** Only the attributes; `renderConnector` draws the line as well. */
export function writeEnds(box: Element, { kind, from, to, startCap, endCap }: Connector): void {
  const written: [name: string, value: string | undefined][] = [
    [LINE_ATTRS.kind, kind],
    [LINE_ATTRS.from, writePoint(from.at)],
    [LINE_ATTRS.to, writePoint(to.at)],
    [LINE_ATTRS.fromEl, from.site && from.el],
    [LINE_ATTRS.toEl, to.site && to.el],
    [LINE_ATTRS.fromSite, from.site],
    [LINE_ATTRS.toSite, to.site],
    [LINE_ATTRS.startCap, startCap],
    [LINE_ATTRS.endCap, endCap],
  ];
  for (const [name, value] of written) {
    if (value) box.setAttribute(name, value);
    else box.removeAttribute(name);
  }
}

/** Writes the line and draws it anew. */
export function renderConnector(box: HTMLElement, connector: Connector, aspect: number): void {
  writeEnds(box, connector);
  // As it was written: whoever compares the box with its ends finds no difference.
  const written = readConnector(box) ?? connector;
  const { left, top, width, height } = layout(written, aspect).box;
  for (const [side, value] of Object.entries({ left, top, width, height })) {
    writeStyle(box, side, `${rounded(value, 1000)}%`);
  }
  const template = box.ownerDocument.createElement('template');
  template.innerHTML = lineArt(written, aspect, markerKey(box), lineLookOf(box));
  const [old, art] = [box.querySelector(':scope > svg'), template.content.firstElementChild!];
  const wasArmed = old?.querySelector(HIT_PATH) != null;
  if (!old || !redraw(old, art)) {
    old?.remove();
    box.prepend(art);
  }
  if (wasArmed) addHitPath(box);
}

/** Draws the line and makes it easy to pick. */
export function paintConnector(box: HTMLElement, connector: Connector, canvas: Element): void {
  renderConnector(box, connector, aspectOf(canvas));
  writeStyle(box, 'position', 'absolute');
  writeStyle(box, 'pointer-events', 'none');
  addHitPath(box);
}

/** Makes every line of a canvas easy to pick where it runs now: others may have moved it. */
export function armConnectors(canvas: Element): void {
  for (const box of canvas.querySelectorAll(`:scope > [${LINE_ATTRS.kind}]`)) {
    const hit = box.querySelector(`:scope > svg > ${HIT_PATH}`);
    if (!hit || hit.getAttribute('d') !== lineIn(box)?.getAttribute('d')) addHitPath(box);
  }
}

export function lineLookOf(box: Element): LineLook {
  const colour = box.getAttribute(LINE_ATTRS.colour);
  const weight = Number(box.getAttribute(LINE_ATTRS.weight));
  return {
    colour: colour && CSS.supports('color', colour) ? colour : PLAIN_LINE.colour,
    weight: weight > 0 && weight <= MOST_WEIGHT ? weight : PLAIN_LINE.weight,
    dash: DASH_STYLES.find((name) => name === box.getAttribute(LINE_ATTRS.dash)) ?? 'solid',
  };
}

export function connectorColour(box: Element): string {
  return lineLookOf(box).colour;
}

export function connKindOf(box: Element): ConnKind {
  const kind = box.getAttribute(LINE_ATTRS.kind);
  if (kind === 'elbow' || kind === 'curve') return kind;
  return readCap(box.getAttribute(LINE_ATTRS.endCap)) === 'none' ? 'line' : 'arrow';
}

export function setConnectorKind(box: HTMLElement, canvas: Element, kind: ConnKind): void {
  const connector = readConnector(box);
  if (connector) paintConnector(box, { ...connector, startCap: 'none', ...lineOfKind(kind) }, canvas);
}

/** Answers how to put the line back as it is written now. */
export function keepAsWritten(box: HTMLElement): () => void {
  const attributes = box.getAttributeNames().map((name) => [name, box.getAttribute(name)!] as const);
  const content = [...box.childNodes].map((node) => node.cloneNode(true));
  return () => {
    for (const name of box.getAttributeNames()) box.removeAttribute(name);
    for (const [name, value] of attributes) box.setAttribute(name, value);
    box.replaceChildren(...content);
  };
}

/**
 * Gives a drawing the attributes of another, as long as both are made of the same elements. They keep their ids then, and
 * whoever works on the same page hears of a few numbers and not of a new drawing.
 */
function redraw(old: Element, next: Element): boolean {
  const parts = [...old.querySelectorAll(`:not([${OVERLAY_ATTR}])`)];
  const now = [...next.querySelectorAll('*')];
  if (parts.length !== now.length || parts.some((part, at) => part.localName !== now[at]!.localName))
    return false;
  [old, ...parts].forEach((part, at) => {
    const like = at ? now[at - 1]! : next;
    for (const name of part.getAttributeNames()) {
      if (!like.hasAttribute(name) && !isElementIdAttr(name)) part.removeAttribute(name);
    }
    for (const { name, value } of like.attributes) {
      if (part.getAttribute(name) !== value) part.setAttribute(name, value);
    }
  });
  return true;
}

const MOST_WEIGHT = 60;
const HIT_WIDTH = 14;

function readEnd(box: Element, point: string, site: string, el: string): ConnectorEnd | null {
  const at = readPoint(box.getAttribute(point));
  const side = SITES.find((name) => name === box.getAttribute(site));
  const id = box.getAttribute(el);
  return at && { at, ...(side && { site: side, ...(id && { el: id }) }) };
}

/** A line keeps the ids of its caps; a copy's are no longer of this form, and it gets its own. */
function markerKey(box: Element): string {
  const id = box.querySelector(':scope > svg marker')?.id ?? '';
  return /^lxl-([\w-]+)-[se]$/.exec(id)?.[1] ?? generateVeskaruneId();
}

const HIT_PATH = `[${OVERLAY_ATTR}="${LINE_HIT_KIND}"]`;

function lineIn(box: Element): Element | null {
  return box.querySelector(`:scope > svg > path:not([${OVERLAY_ATTR}])`);
}

function addHitPath(box: Element): void {
  const art = box.querySelector<SVGElement>(':scope > svg');
  const line = lineIn(box);
  if (!art || !line) return;
  art.style.overflow = 'visible';
  for (const old of art.querySelectorAll(HIT_PATH)) old.remove();
  const hit = line.cloneNode() as SVGPathElement;
  for (const name of ['marker-start', 'marker-end', 'stroke-dasharray', ...ELEMENT_ID_ATTRS])
    hit.removeAttribute(name);
  const look = {
    [OVERLAY_ATTR]: LINE_HIT_KIND,
    fill: 'none',
    stroke: 'transparent',
    'stroke-width': String(HIT_WIDTH),
    'vector-effect': 'non-scaling-stroke',
    'pointer-events': 'stroke',
    style: 'pointer-events:stroke;cursor:pointer',
  };
  for (const [name, value] of Object.entries(look)) hit.setAttribute(name, value);
  art.append(hit);
}
