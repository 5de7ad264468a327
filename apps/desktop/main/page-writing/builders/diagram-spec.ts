// What a model says of a diagram: boxes, the links between them, and how they lie. And the orders that follow from the links.
import { listIn, objectIn } from '#shared/values/given.ts';
import { line, oneOf } from './spec-values.ts';

export const DIAGRAM_ROLES = ['step', 'start', 'end', 'decision', 'data'] as const;
export const DIAGRAM_LAYOUTS = ['row', 'column', 'tree', 'cycle', 'hub'] as const;

export interface DiagramBox {
  key: string;
  label: string;
  role: (typeof DIAGRAM_ROLES)[number];
}

export interface DiagramLink {
  from: string;
  to: string;
}

export interface DiagramSpec {
  boxes: DiagramBox[];
  /** By the boxes' keys. */
  links: DiagramLink[];
  layout: (typeof DIAGRAM_LAYOUTS)[number];
  caption: string;
}

export function readDiagramSpec(value: unknown): DiagramSpec | undefined {
  const answer = objectIn(value);
  const boxes: DiagramBox[] = [];
  /** The boxes' own keys by the names that the answer has for them. */
  const named = new Map<string, string>();
  const taken = new Set<string>();
  for (const entry of listIn(answer.boxes).slice(0, 14).map(objectIn)) {
    const label = line(entry.label, 40);
    const stated = line(entry.key, 24);
    if (!label || named.has(stated)) continue;
    const next = boxes.length + 1;
    let key =
      stated
        .toLowerCase()
        .replace(/[^a-z0-9]+/g, '-')
        .replace(/^-|-$/g, '') || `b${next}`;
    while (taken.has(key)) key += `-${next}`;
    taken.add(key);
    named.set(stated || key, key);
    boxes.push({ key, label, role: oneOf(entry.role, DIAGRAM_ROLES, 'step') });
  }
  if (boxes.length < 2) return undefined;

  const links = new Map<string, DiagramLink>();
  for (const entry of listIn(answer.links).slice(0, 24).map(objectIn)) {
    const [from, to] = [named.get(line(entry.from, 24)), named.get(line(entry.to, 24))];
    if (from && to && from !== to) links.set(`${from} ${to}`, { from, to });
  }
  return {
    boxes,
    links: [...links.values()],
    layout: oneOf(answer.layout, DIAGRAM_LAYOUTS, 'row'),
    caption: line(answer.caption, 160),
  };
}

/** The boxes by how many links lead to them; links back to earlier boxes don't count. */
export function levelsOf({ boxes, links }: Pick<DiagramSpec, 'boxes' | 'links'>): DiagramBox[][] {
  const depths = new Map<string, number>();
  for (const { key } of boxes) {
    const before = links.filter(({ from, to }) => to === key && depths.has(from));
    depths.set(key, Math.max(0, ...before.map(({ from }) => depths.get(from)! + 1)));
  }
  const levels: DiagramBox[][] = [];
  for (const box of boxes) (levels[depths.get(box.key)!] ??= []).push(box);
  return levels.filter(Boolean);
}

/** The boxes along their links when they make one chain. */
export function chainOrder({ boxes, links }: Pick<DiagramSpec, 'boxes' | 'links'>): DiagramBox[] | undefined {
  const next = new Map(links.map(({ from, to }) => [from, to]));
  const reached = new Set(links.map(({ to }) => to));
  const isSingle = next.size === links.length && reached.size === links.length;
  if (boxes.length < 2 || links.length !== boxes.length - 1 || !isSingle) return undefined;
  const order: DiagramBox[] = [];
  let key = boxes.find((box) => !reached.has(box.key))?.key;
  for (; key !== undefined; key = next.get(key)) order.push(boxes.find((box) => box.key === key)!);
  return order.length === boxes.length ? order : undefined;
}
