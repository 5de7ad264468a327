/**
 * What the scripts of drawn blocks have in common. Each block of a kind is drawn into its shadow root: when the page is
 * shown, when a block is put into it, and when the block's settings change. While a page is edited, a press on what is
 * drawn means the block.
 */

import { readerWords } from '#shared/page/dom/reader-words.ts';
import type { DrawnBlockKind } from '#shared/page/drawn-blocks.ts';
import { BLOCK_WORDS } from '#shared/page/reader-words.ts';
import { PRELOAD_SRC } from '#shared/shell/page-runtime-address.ts';

export interface BlockDrawing {
  kind: DrawnBlockKind;
  /** Finds the blocks. */
  selector: string;
  /** The attributes that hold a block's settings. */
  settings: readonly string[];
  css: string;
  /** What is shown until the first drawing is done. */
  waiting(block: HTMLElement): Element;
  /** Answers the drawing. Whatever it throws is said in the block, and the person can try again. */
  draw(block: HTMLElement): Promise<Node>;
  /** Said when the drawing fails. */
  failed: keyof typeof BLOCK_WORDS;
}

export function drawBlocks(drawing: BlockDrawing): void {
  const { kind, selector, settings } = drawing;
  const drawn = new WeakMap<Element, string>();
  const show = (block: Element) => {
    const now = JSON.stringify(settings.map((name) => block.getAttribute(name)));
    if (!(block instanceof HTMLElement) || drawn.get(block) === now) return;
    drawn.set(block, now);
    void drawInto(block, drawing, () => drawn.get(block) === now);
  };
  const showIn = (node: Node) => {
    if (!(node instanceof Element)) return;
    if (node.matches(selector)) show(node);
    for (const block of node.querySelectorAll(selector)) show(block);
  };
  const observer = new MutationObserver((changes) => {
    for (const { type, target, addedNodes } of changes) {
      if (type === 'attributes') {
        if ((target as Element).matches(selector)) show(target as Element);
      } else for (const node of addedNodes) showIn(node);
    }
  });

  // The script may be loaded again: the later one takes over.
  const takeOver = `lx-drawn-blocks-${kind}`;
  document.dispatchEvent(new Event(takeOver));
  document.addEventListener(takeOver, () => observer.disconnect(), { once: true });
  observer.observe(document, { subtree: true, childList: true, attributeFilter: [...settings] });
  showIn(document.documentElement);
}

/** A page that is being edited holds the page runtime. */
export function isEdited(): boolean {
  return document.querySelector(`script[src="${PRELOAD_SRC}"]`) !== null;
}

/** Reads from the service, below "/api/v1". Rejects with a `Refusal`, which says why or has no words. */
export async function ask<T>(path: string, init?: RequestInit): Promise<T> {
  const answer = await fetch(`/api/v1${path}`, { credentials: 'omit', ...init });
  const said = await answer.json().catch(() => null);
  if (answer.ok) return said as T;
  const words = said?.error ?? said?.message;
  throw new Refusal(typeof words === 'string' ? words : '', answer.status);
}

export class Refusal extends Error {
  readonly status: number;

  constructor(words: string, status: number) {
    super(words);
    this.status = status;
  }

  /** The service speaks English: to readers of another language, it has said nothing. */
  static wordsOf(error: unknown, language: string): string {
    return error instanceof Refusal && language === 'en' ? error.message : '';
  }
}

type Part = Node | string | null | false;

/** An element with a class and what is in it; texts stay texts. */
export function part(tag: string, className: string, ...inside: readonly Part[]): HTMLElement {
  const el = document.createElement(tag);
  if (className) el.className = className;
  el.append(...inside.filter((piece) => piece !== null && piece !== false));
  return el;
}

async function drawInto(block: HTMLElement, drawing: BlockDrawing, isWanted: () => boolean): Promise<void> {
  const root = shadowOf(block);
  if (!root) return;
  const style = part('style', '', BASE_CSS + drawing.css);
  const put = (...nodes: Node[]) => root.replaceChildren(style, ...nodes);
  if (root.childNodes.length === 0) {
    const waiting = drawing.waiting(block);
    // Whoever takes a picture of the page waits for it, too.
    waiting.ariaBusy = 'true';
    put(waiting);
  }
  try {
    const done = await drawing.draw(block);
    if (isWanted()) put(done);
  } catch (error) {
    const { words, language } = await readerWords(block, BLOCK_WORDS);
    if (!isWanted()) return;
    const again = part('button', 'again', words.tryAgain);
    again.addEventListener('click', () => void drawInto(block, drawing, isWanted));
    put(part('p', 'problem', Refusal.wordsOf(error, language) || words[drawing.failed], ' ', again));
  }
}

function shadowOf(block: HTMLElement): ShadowRoot | null {
  try {
    return block.shadowRoot ?? block.attachShadow({ mode: 'open' });
  } catch {
    // An element that can't have one stays as it is written.
    return null;
  }
}

const BASE_CSS = `
:host { font-family: inherit; }
* { box-sizing: border-box; }
p { margin: 0; }
.problem { font-size: 14px; opacity: .85; }
button { font: inherit; color: inherit; }
.again { min-height: 32px; padding: 4px 12px; border: 1px solid currentColor; border-radius: 8px; background: none; cursor: pointer; }
:focus-visible { outline: 2px solid #0f766e; outline-offset: 2px; }
`;
