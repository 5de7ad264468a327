// An explainer's page: a root with a board of scene cards, and the record of the scenes' data in a script element.
import type { SceneData } from '../scene-operations.ts';
import { SCENE_ATTR } from './clean-pieces.ts';

export const TEXT_ATTR = 'data-lxm-text';
export const ART_ATTR = 'data-lxm-art';
export const KIT_ATTR = 'data-lxm-3d';
/** "off" when its lines are only shown. */
export const NARRATION_ATTR = 'data-lxm-narration';
export const VOICE_ATTR = 'data-lxm-voice';

export interface MotionData {
  scenes: SceneData[];
  [setting: string]: unknown;
}

export function motionRoot(doc: Document): HTMLElement | null {
  return doc.querySelector<HTMLElement>('[data-lxm-root]');
}

export function boardOf(root: HTMLElement): HTMLElement | null {
  return root.querySelector<HTMLElement>('ol.lxm-sb');
}

export function cardsOf(root: HTMLElement): HTMLElement[] {
  return [...(boardOf(root)?.children ?? [])].filter((card) => card.hasAttribute(SCENE_ATTR)) as HTMLElement[];
}

export function cardOf(root: HTMLElement, id: string): HTMLElement | null {
  return cardsOf(root).find((card) => card.getAttribute(SCENE_ATTR) === id) ?? null;
}

/** Null for a page whose record is missing or broken. */
export function readMotionData(root: HTMLElement): MotionData | null {
  try {
    const data = JSON.parse(recordOf(root)?.textContent ?? '');
    return Array.isArray(data?.scenes) ? data : null;
  } catch {
    return null;
  }
}

/** Keeps how the record is indented. Nothing in it can end the script element. */
export function writeMotionData(root: HTMLElement, data: MotionData): void {
  const record = recordOf(root);
  if (!record) return;
  const written = record.textContent;
  const [, before = '', indent = '', after = ''] =
    /^(\s*)\{(?:\r?\n([ \t]+)"|)[\s\S]*?(\s*)$/.exec(written) ?? [];
  const text = JSON.stringify(data, null, indent).replaceAll('<', '\\u003c');
  if (before + text + after !== written) record.textContent = before + text + after;
}

/**
 * Puts a card and the text behind it before a node of the board, or behind the last card. A card that comes alone gets a
 * line of its own.
 */
export function placeUnit(root: HTMLElement, unit: readonly Node[], before: Node | null, doc: Document): void {
  const nodes = unit.length === 1 ? [...unit, doc.createTextNode('\n')] : unit;
  const board = boardOf(root);
  const last = cardsOf(root).at(-1);
  if (before) board?.insertBefore(fragmentOf(nodes, doc), before);
  else if (last) (blankBehind(last) ?? last).after(...nodes);
  else board?.append(...nodes);
}

/** A card and the blank text behind it, which move together. */
export function unitOf(card: HTMLElement): Node[] {
  const gap = blankBehind(card);
  return gap ? [card, gap] : [card];
}

/** The cards say their numbers, and the page how many there are. */
export function renumber(root: HTMLElement): void {
  const cards = cardsOf(root);
  for (const [index, card] of cards.entries()) {
    const number = [...card.children].find((child) => child.classList.contains('lxm-sb-n'));
    if (number) writeText(number, String(index + 1));
  }
  const count = root.querySelector('.lxm-doc-count');
  if (count) writeText(count, String(cards.length));
}

export function writeText(el: Element, text: string): void {
  if (el.textContent !== text) el.textContent = text;
}

function recordOf(root: HTMLElement): Element | null {
  return root.querySelector('script[type="application/json"][data-lxm-data]');
}

function blankBehind(card: Element): ChildNode | null {
  const next = card.nextSibling;
  return next?.nodeType === 3 && !next.nodeValue?.trim() ? next : null;
}

function fragmentOf(nodes: readonly Node[], doc: Document): DocumentFragment {
  const fragment = doc.createDocumentFragment();
  fragment.append(...nodes);
  return fragment;
}
