/**
 * Lines that are cut and pasted in one page are to stand in one place. Where somebody was writing in one as it was cut, it may have come
 * back whole, with their words: then the paste takes it from there, and its writer goes along.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { ELEMENT_ID_ATTR, IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { idOfMarkup } from '../../core/collaboration/blocks.ts';
import { remoteGeneration } from '../../core/collaboration/report-stamp.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { afterHistoryStep, undoManager } from '../../core/history/undo-history.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { removeEmptied } from '../keys/emptied-blocks.ts';

/** Whatever is copied takes the place of what was cut before. `html` is what goes to the clipboard. */
export function noteCopied(html: string, host: Element): void {
  const template = document.createElement('template');
  template.innerHTML = html;
  const live = new Map(
    Array.from(host.querySelectorAll(IDENTIFIED_SELECTOR), (el) => [elementIdOf(el), el] as const),
  );
  // Of a line that was copied in part, the other part stays the line.
  const lines = [...template.content.querySelectorAll(`${LINES}, ul, ol`)].filter(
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

/** The last step has taken it away. */
export function noteCutStep(): void {
  cutStep = cut.size > 0 ? undoManager.undoStack.at(-1) : undefined;
}

/** Once it is pasted, it is what stands there: what is pasted again is a copy. */
export function notePasted(): void {
  const last = undoManager.undoStack.at(-1);
  carried = isOneWay && cut.size > 0 && cutStep && last && last !== cutStep ? [cutStep, last] : null;
  standing = new Set([...cut].filter((id) => liveElementsByIds([id]).length > 0));
  cutStep = undefined;
  cut.clear();
}

/**
 * Others have written since, and perhaps in these very lines: neither half of the way could be taken back alone without parting their
 * words from the others. So both are one step from then on, which moves the lines as they are.
 */
function followOthers(): void {
  if (!carried) return;
  const { undoStack } = undoManager;
  const [taken, put] = carried;
  if (undoStack.at(-1) !== put || (taken && !undoStack.includes(taken))) {
    carried = null;
    return;
  }
  const [cutting, pasting] = [taken, put].map(operationsOf) as [readonly UndoEntry[], readonly UndoEntry[]];
  const arrived = idsPutIn(pasting);
  const takenAgain = new Set(pasting.map(idOfDeleted));
  // What had come back of a line was taken from there, or has stayed while its neighbours have gone around it.
  const hasStayed = (id: string | null) => id !== null && !arrived.has(id) && standing.has(id);
  const stayed = new Set(cutting.map(idOfDeleted).filter(hasStayed));
  const operations = [
    ...cutting.filter((one) => !stayed.has(idOfDeleted(one)) && !takenAgain.has(idOfDeleted(one) ?? '')),
    ...pasting.filter((one) => !stayed.has(idOfEdited(one) ?? '')),
  ];
  const now = asTheyAre(operations);
  if (!now) {
    carried = null;
    return;
  }
  const label = 'label' in put ? put.label : undefined;
  const step = {
    type: 'composite',
    timestamp: put.timestamp,
    label,
    operations: now,
    __rg: remoteGeneration(),
  } as UndoEntry;
  undoManager.undoStack = [...undoStack.filter((one) => one !== taken && one !== put), step];
  carried = [null, step];
}

function operationsOf(step: UndoEntry | null): readonly UndoEntry[] {
  return step?.type === 'composite' ? step.operations : step ? [step] : [];
}

/** With those of what stands in it. */
function idsPutIn(operations: readonly UndoEntry[]): ReadonlySet<string> {
  const markup = operations.map((one) => (one.type === 'elementInsert' ? one.insertedOuterHTML : '')).join('');
  return new Set(Array.from(markup.matchAll(ID_IN_TAG), ([, id]) => id!));
}

function idOfDeleted(operation: UndoEntry): string | null {
  return operation.type === 'elementDelete' ? idOfMarkup(operation.deletedOuterHTML) : null;
}

function idOfEdited(operation: UndoEntry): string | null {
  const isEdit = operation.type === 'textEdit' || operation.type === 'elementReplace';
  return isEdit ? (operation.elementId ?? null) : null;
}

/** The same step, as if it had been taken just now. Null where nobody can tell what of a line is the step's, and what is of others. */
function asTheyAre(operations: readonly UndoEntry[]): UndoEntry[] | null {
  /** What has come into other lines. */
  const joined: string[] = [];
  let isMixedUp = false;
  const next = operations.map((operation) => {
    if (operation.type === 'elementInsert') {
      const [el] = liveElementsByIds([idOfMarkup(operation.insertedOuterHTML) ?? '']);
      return el ? { ...operation, insertedOuterHTML: stripTransientEditorChrome(el.outerHTML) } : operation;
    }
    if ((operation.type !== 'textEdit' && operation.type !== 'elementReplace') || !operation.elementId)
      return operation;
    const [el] = liveElementsByIds([operation.elementId]);
    if (!el) return operation;
    const newOuterHTML = stripTransientEditorChrome(el.outerHTML);
    const edits = operations.filter((one) => idOfEdited(one) === operation.elementId);
    const last = edits.at(-1) as typeof operation;
    const isLeft = last.newOuterHTML === newOuterHTML;
    const edit = editAmong(operation, isLeft ? operation.newOuterHTML : newOuterHTML);
    if (!edit || (!isLeft && edits.length > 1)) isMixedUp = true;
    else if (edit.own) joined.push(edit.own);
    return isLeft || !edit ? operation : { ...operation, previousOuterHTML: edit.before, newOuterHTML };
  });
  if (isMixedUp) return null;
  const arrived = idsPutIn(next);
  return next.map((operation) => {
    if (operation.type !== 'elementDelete') return operation;
    const { deletedOuterHTML } = operation;
    const id = idOfMarkup(deletedOuterHTML);
    const [moved] = id && arrived.has(id) ? liveElementsByIds([id]) : [];
    if (moved) return { ...operation, deletedOuterHTML: stripTransientEditorChrome(moved.outerHTML) };
    const said = wordsIn(deletedOuterHTML);
    const words = joined.find((one) => said.filter((word) => one.includes(word)).length * 2 > said.length);
    if (words === undefined) return operation;
    const [tag, end] = [deletedOuterHTML.indexOf('>') + 1, deletedOuterHTML.lastIndexOf('<')];
    return {
      ...operation,
      deletedOuterHTML: deletedOuterHTML.slice(0, tag) + words + deletedOuterHTML.slice(end),
    };
  });
}

/** What the edit has put into the line, with what others have written in that since, and the line without it, as it is `now`. */
function editAmong(
  { previousOuterHTML, newOuterHTML }: { previousOuterHTML: string; newOuterHTML: string },
  now: string,
): { own: string; before: string } | null {
  const edit = computeMinimalEdit(previousOuterHTML, newOuterHTML);
  if (!edit) return { own: '', before: now };
  let [from, to, goneTo] = [edit.index, edit.index + edit.insert.length, edit.index + edit.deleteCount];
  // "juliet" has gone to the next line, and "t" is here: that is another one.
  if (edit.deleteCount)
    for (; isInWord(previousOuterHTML, goneTo) || isInWord(newOuterHTML, to); goneTo++) to++;
  const gone = previousOuterHTML.slice(from, goneTo);
  const others = computeMinimalEdit(newOuterHTML, now);
  if (others) {
    const { deleteCount, insert } = others;
    let { index } = others;
    // " fox" right behind what was put in may be read as "fox " behind the next space.
    while (!deleteCount && index > to && now[index - 1] === now[index - 1 + insert.length]) index--;
    const end = index + deleteCount;
    const growth = insert.length - deleteCount;
    if (edit.insert && index >= from && end <= to) to += growth;
    else if (end <= from) [from, to] = [from + growth, to + growth];
    else if (index < to) return null;
  }
  return { own: now.slice(from, to), before: now.slice(0, from) + gone + now.slice(to) };
}

function isInWord(text: string, at: number): boolean {
  return /^[\p{L}\p{M}\p{N}]{2}$/u.test(text.slice(at - 1, at + 1));
}

function wordsIn(markup: string): string[] {
  return markup.replace(/<[^<>]*>|&nbsp;/g, ' ').match(/\S+/g) ?? [];
}

/**
 * To be called while the pasted lines have the ids of their originals. Answers how to make them the very lines that were cut, with all that
 * others have written in these meanwhile.
 */
export function asLinesThatWereCut(content: ParentNode, host: Element): () => void {
  const caret = getSelection()?.anchorNode ?? null;
  const lines = cut.size === 0 ? [] : [...content.querySelectorAll(LINES)];
  const moved = lines.flatMap((line) => {
    const id = elementIdOf(line);
    if (!id || !cut.has(id)) return [];
    const there = liveElementsByIds([id])[0] ?? null;
    const mayGo = !there || (host.contains(there) && !there.contains(caret) && !isElementLockedByAI(there));
    // A single point leaves its list. It is taken along only where it is back as a whole.
    const isBack = there !== null && isPartOf(lettersIn(line)!, lettersIn(there)!);
    return mayGo && (isBack || !leavesList(line)) ? [{ line, id, there }] : [];
  });
  // What stands in one of them goes with it.
  const outer = moved.filter(({ line }) => !moved.some((one) => one.line !== line && one.line.contains(line)));
  const lists = [...content.querySelectorAll('ul, ol')].flatMap((list) => {
    const id = elementIdOf(list);
    return id && cut.has(id) ? [{ list, id }] : [];
  });
  isOneWay = !lines.some(leavesList);
  if (outer.length > 0) postToHost('lines-carried', { ids: outer.map(({ id }) => id) });
  return () => {
    for (const { line, id, there } of outer) {
      const holder = there?.parentElement ?? null;
      if (there && isPartOf(lettersIn(line)!, lettersIn(there)!)) line.replaceChildren(...there.childNodes);
      // Only what they are writing there has come back.
      else if (there && lettersIn(there)) line.append(' ', ...there.childNodes);
      line.setAttribute(ELEMENT_ID_ATTR, id);
      there?.remove();
      removeEmptied(holder, host);
    }
    for (const { list, id } of lists)
      if (!liveElementsByIds([id]).length) list.setAttribute(ELEMENT_ID_ATTR, id);
  };
}

export function installCutLines(): void {
  // Once it is shown.
  onHostMessage('set-content', () => queueMicrotask(followOthers));
  // Whoever takes the cut back, and then pastes, wants both.
  afterHistoryStep(() => {
    for (const id of cut) if (liveElementsByIds([id]).length) cut.delete(id);
  });
}

const LINES = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre';

let copied: readonly string[] = [];
/** The ids of lines, and of what stands in them, that have left the page with the last copy. */
const cut = new Set<string>();
let cutStep: UndoEntry | undefined;
/** The two steps can be taken back as one. */
let isOneWay = false;
/** What was cut and stands in the page again since the paste. */
let standing: ReadonlySet<string> = new Set();
/** The steps that have taken the last such lines away, and put them elsewhere. */
let carried: [taken: UndoEntry | null, put: UndoEntry] | null = null;

function leavesList(line: Element): boolean {
  return line.localName === 'li' && !cut.has(elementIdOf(line.parentElement!) ?? '');
}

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
