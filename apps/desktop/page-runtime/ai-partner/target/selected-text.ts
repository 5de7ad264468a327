/** Which elements a request about selected text is about: those in which words are selected, and none that hold more. */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../../editing/blocks/chosen-blocks.ts';

export interface SelectedText {
  /** In page order. Only of a single one can a part be meant. */
  els: Element[];
  /** From the first selected word to the last. */
  range: Range;
}

export function selectedText(selected: Range): SelectedText | null {
  const texts = textsIn(elementOf(selected.commonAncestorContainer)).filter((text) => partOf(text, selected));
  const [first, last] = [texts[0], texts.at(-1)];
  if (!first || !last) return null;
  const range = document.createRange();
  range.setStart(first, partOf(first, selected)!.start);
  range.setEnd(last, partOf(last, selected)!.end);
  const whole = new Map<Element, boolean>();
  const isWhole = (el: Element): boolean => {
    if (!whole.has(el)) whole.set(el, isSelectedWhole(el, selected));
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
  return els.length ? { els, range } : null;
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

/** The selected words of a text; null when there are none. */
function partOf(text: Text, range: Range): { start: number; end: number } | null {
  if (!range.intersectsNode(text)) return null;
  const start = text === range.startContainer ? range.startOffset : 0;
  const end = text === range.endContainer ? range.endOffset : text.length;
  return text.data.slice(start, end).trim() ? { start, end } : null;
}

function isSelectedWhole(el: Element, range: Range): boolean {
  const isAll = (text: Text): boolean => {
    const part = partOf(text, range);
    return part !== null && !text.data.slice(0, part.start).trim() && !text.data.slice(part.end).trim();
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
