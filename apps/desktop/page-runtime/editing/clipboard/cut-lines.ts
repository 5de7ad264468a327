/**
 * Lines that are cut and pasted in one page are to stand in one place. Where somebody was writing in one as it was cut, it may have come
 * back whole, with their words: then the paste takes it from there, and its writer goes along.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTR, IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { removeEmptied } from '../keys/emptied-blocks.ts';

/** Whatever is copied takes the place of what was cut before. `html` is what goes to the clipboard. */
export function noteCopied(html: string, host: Element): void {
  const template = document.createElement('template');
  template.innerHTML = html;
  const live = new Map(
    Array.from(host.querySelectorAll(IDENTIFIED_SELECTOR), (el) => [elementIdOf(el), el] as const),
  );
  // Of a line that was copied in part, the other part stays the line.
  const lines = [...template.content.querySelectorAll(LINES)].filter(
    (line) => lettersIn(line) === lettersIn(live.get(elementIdOf(line))),
  );
  copied = lines
    .flatMap((line) => [line, ...line.querySelectorAll(IDENTIFIED_SELECTOR)])
    .flatMap((el) => elementIdOf(el) ?? []);
  cut.clear();
}

/** What was copied last has just been taken away. */
export function noteCut(): void {
  for (const id of copied) if (!liveElementsByIds([id]).length) cut.add(id);
}

/** Once it is pasted, it is what stands there: what is pasted again is a copy. */
export function forgetCut(): void {
  cut.clear();
}

/**
 * To be called while the pasted lines have the ids of their originals. Answers how to take back those that others have kept, with all
 * that stands in them now. `joinsFirst`: the first one becomes a part of another line, in which its writer couldn't go on.
 */
export function linesKeptByOthers(content: ParentNode, host: Element, joinsFirst: boolean): () => void {
  const caret = getSelection()?.anchorNode ?? null;
  const lines = cut.size === 0 ? [] : [...content.querySelectorAll(LINES)];
  const kept = lines.slice(joinsFirst ? 1 : 0).flatMap((line) => {
    const id = elementIdOf(line);
    const [there] = id && cut.has(id) ? liveElementsByIds([id]) : [];
    if (!there || !isPartOf(lettersIn(line)!, lettersIn(there)!)) return [];
    const mayGo = host.contains(there) && !there.contains(caret) && !isElementLockedByAI(there);
    return mayGo ? [{ line, id: id!, there }] : [];
  });
  // What stands in one of them goes with it.
  const outer = kept.filter(
    ({ there }) => !kept.some((one) => one.there !== there && one.there.contains(there)),
  );
  return () => {
    for (const { line, id, there } of outer) {
      const holder = there.parentElement;
      line.replaceChildren(...there.childNodes);
      line.setAttribute(ELEMENT_ID_ATTR, id);
      there.remove();
      removeEmptied(holder, host);
    }
  };
}

export function installCutLines(): void {
  // Whoever takes the cut back, and then pastes, wants both.
  afterHistoryStep(() => {
    for (const id of cut) if (liveElementsByIds([id]).length) cut.delete(id);
  });
}

const LINES = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre';

let copied: readonly string[] = [];
/** The ids of lines, and of what stands in them, that have left the page with the last copy. */
const cut = new Set<string>();

/** Its letters stand there in the same order. */
function isPartOf(part: string, whole: string): boolean {
  let at = 0;
  for (const letter of part) {
    at = whole.indexOf(letter, at) + 1;
    if (!at) return false;
  }
  return true;
}

function lettersIn(el: Element | undefined): string | undefined {
  return el?.textContent.replace(/[\s\u200b]/g, '');
}
