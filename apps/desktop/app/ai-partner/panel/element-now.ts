// The element that a request is about, as it is in the frame at this moment. A selection only remembers its beginning.
import { DESCRIBED_HTML_MAX } from '#shared/frame/element-selection.ts';
import { ELEMENT_ID_ATTRS, selectorForElementId } from '#shared/page/element-id.ts';
import { createLogger } from '../../core/log/logger.ts';

export interface SelectionSnapshot {
  cssSelector: string;
  tagName: string;
  attributes: Record<string, string>;
  outerHTML: string;
}

export interface ElementForAI {
  html: string;
  source: 'fresh' | 'snapshot' | 'tag';
  /** Not the whole element: what is made of it must never take its place. */
  blind: boolean;
}

export type ReadFresh = (selector: string) => Promise<{ outerHTML?: unknown } | null>;

const FRESH_MS = 2500;
const log = createLogger('ai-panel');

export async function elementNow(
  readFresh: ReadFresh,
  selected: SelectionSnapshot,
): Promise<ElementForAI & { selector: string }> {
  const selector = selectorOf(selected);
  const fresh = selector ? await readFreshOuterHTML(readFresh, selector) : null;
  const element = elementForAI(fresh, selected.outerHTML, selected.tagName);
  if (element.source !== 'fresh')
    log.warn('[ai-panel] element not read from the frame; using what the selection has', {
      source: element.source,
      len: selected.outerHTML.length,
      blind: element.blind,
    });
  return { ...element, selector };
}

/** Null when the frame says nothing in time. */
export async function readFreshOuterHTML(
  readFresh: ReadFresh,
  selector: string,
  waits = FRESH_MS,
): Promise<string | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<null>((resolve) => {
    timer = setTimeout(resolve, waits, null);
  });
  try {
    const html = (await Promise.race([readFresh(selector), tooLate]))?.outerHTML;
    return typeof html === 'string' && html ? html : null;
  } catch {
    return null;
  } finally {
    clearTimeout(timer);
  }
}

export function elementForAI(fresh: string | null, snapshot: string, tagName: string): ElementForAI {
  if (fresh && isMarkup(fresh)) return { html: fresh, source: 'fresh', blind: false };
  if (isMarkup(snapshot)) {
    return { html: snapshot, source: 'snapshot', blind: snapshot.length >= DESCRIBED_HTML_MAX };
  }
  return { html: snapshot || fresh || `<${tagName.toLowerCase()}>`, source: 'tag', blind: true };
}

export function selectorOf({ outerHTML, attributes, cssSelector }: SelectionSnapshot): string {
  const tag = /^[^>]*>/.exec(outerHTML)?.[0] ?? '';
  const written = ELEMENT_ID_ATTRS.map((name) => new RegExp(`\\s${name}="([^"]+)"`).exec(tag)?.[1]);
  const id = written.find(Boolean) ?? ELEMENT_ID_ATTRS.map((name) => attributes[name]).find(Boolean);
  return id ? selectorForElementId(id) : cssSelector;
}

function isMarkup(text: string): boolean {
  if (!/<[a-z][^>]*>/i.test(text)) return false;
  const alone = /^\s*<([a-z][\w-]*)\b[^>]*>\s*$/i.exec(text);
  return !alone || /\/>\s*$/.test(text) || VOID.has(alone[1]!.toLowerCase());
}

const VOID = new Set('img br hr input meta link source track wbr area col embed'.split(' '));
