/** Which elements a request about selected text is about: those in which words are selected, and none that hold more. */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../../editing/blocks/chosen-blocks.ts';

export interface SelectedText {
  /** In page order. Only of a single one can a part be meant. */
  els: Element[];
  /** From the first selected word to the last. */
  range: Range;
  /** In how many texts they stand. */
  count: number;
}

export function selectedText(selected: Range): SelectedText | null {
  const parts = partsIn(selected);
  const texts = [...parts.keys()];
  const [first, last] = [texts[0], texts.at(-1)];
  if (!first || !last) return null;
  const range = document.createRange();
  range.setStart(first, parts.get(first)!.start);
  range.setEnd(last, parts.get(last)!.end);
  const whole = new Map<Element, boolean>();
  const isWhole = (el: Element): boolean => {
    if (!whole.has(el)) whole.set(el, isSelectedWhole(el, selected, parts));
    return whole.get(el)!;
  };
  const blocks = new Set(texts.flatMap((text) => blockOf(text) ?? []));
  const widest = [...blocks].map((block) => {
    let el = block;
    for (
      let above = block.parentElement;
      blocks.size > 1 && above && above !== document.body;
      above = above.parentElement
    ) {
      if (!isWhole(above)) break;
      if (elementIdOf(above)) el = above;
    }
    return el;
  });
  const els: Element[] = [];
  for (const el of widest) {
    if (els.at(-1)?.contains(el)) continue;
    while (els.length && el.contains(els.at(-1)!)) els.pop();
    els.push(el);
  }
  return els.length ? { els, range, count: texts.length } : null;
}

const UNREAD = 'style, script, template, noscript';
const MEDIA = 'img, video, audio, svg, iframe, canvas, input, select, textarea, button, hr';

function textsIn(root: Element | null): Text[] {
  const texts: Text[] = [];
  if (!root) return texts;
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    const { parentElement } = text;
    if (text.data.trim() && !parentElement?.closest(UNREAD) && !isOverlayElement(parentElement))
      texts.push(text);
  }
  return texts;
}

interface Part {
  start: number;
  end: number;
}

/** The selected words of each text that has some. */
function partsIn(range: Range): Map<Text, Part> {
  const texts = textsIn(elementOf(range.commonAncestorContainer));
  // Asked of each text of a book, the browser would count through all paragraphs each time.
  const first = firstWhere(texts, (text) => range.comparePoint(text, text.length) >= 0);
  const behind = firstWhere(texts, (text) => range.comparePoint(text, 0) > 0);
  const parts = new Map<Text, Part>();
  for (const text of texts.slice(first, behind)) {
    const start = text === range.startContainer ? range.startOffset : 0;
    const end = text === range.endContainer ? range.endOffset : text.length;
    if (text.data.slice(start, end).trim()) parts.set(text, { start, end });
  }
  return parts;
}

function isSelectedWhole(el: Element, range: Range, parts: ReadonlyMap<Text, Part>): boolean {
  const isAll = (text: Text): boolean => {
    const part = parts.get(text);
    return part !== undefined && !text.data.slice(0, part.start).trim() && !text.data.slice(part.end).trim();
  };
  return textsIn(el).every(isAll) && [...el.querySelectorAll(MEDIA)].every((one) => range.intersectsNode(one));
}

/** The paragraph around a text, or whatever else has an id. */
function blockOf(text: Text): Element | null {
  const block = text.parentElement?.closest(TEXT_BLOCKS);
  let el: Element | null = block ?? text.parentElement;
  while (el && !elementIdOf(el)) el = el.parentElement;
  return el === document.body ? null : el;
}
