/**
 * Everything that is pasted into the page comes through here, and what is copied from a document leaves through here. Each
 * kind of content is offered in a fixed order; a paste is one undo step, whatever came with it.
 */
import { holdsNamesOnly } from '#shared/files/file-names-only.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { isForTool } from '../../core/input/clipboard-target.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { keepCopies } from '../../core/multi-selection/multi-copy.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { nextAuthored } from '../keys/block-joins.ts';
import { keepControls } from '../keys/kept-controls.ts';
import { typeText } from '../keys/typed-text.ts';
import { editingElement, hooksOf } from '../session/editing-state.ts';
import { DOC_TAB, isCaretTextHost, isTextLeafBlock } from '../session/text-hosts.ts';
import { changeAsStep, startTextEditing, writesAsOneStep } from '../session/text-session.ts';
import { placePageBlock } from '../tables/page-block.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { pastedFragment } from './clean-paste.ts';
import { unpackNotes } from './copied-notes.ts';
import { installCutLines, noteCut, noteCutStep } from './cut-lines.ts';
import { ENDS_LINE, ENDS_WITHIN_LINE, OWN_COPY_TYPE, writeDocClipboard } from './document-copy.ts';
import { linesAsParagraphs, pastePlainIntoDocument } from './document-paste.ts';
import { classStylesOf, settleForeignMarkup } from './foreign-markup.ts';
import { type CaretPlace, clearSelected, type PastedKind } from './pasted-blocks.ts';
import { equationsFromPaste, texParagraphs } from './pasted-math.ts';
import {
  fetchPastedPictures,
  installFetchedPictures,
  mediaIn,
  picturePlaceholders,
  uploadPasted,
} from './pasted-pictures.ts';
import { blockIn, placePasted, showPasted } from './place-pasted.ts';
import { picturesInRtf } from './rtf-pictures.ts';
import { cutSelected, isWhereCutWas } from './whole-lines.ts';
import { readWrittenNotes } from './written-notes.ts';

/**
 * Answers whether the paste is taken care of. A rule that lets the browser go on with it leaves the event as it is.
 */
export type PasteRule = (event: ClipboardEvent, host: HTMLElement | null) => boolean;

/** Where other parts of the runtime put their rules, in the order in which they are asked. */
export type PasteStage = 'grid' | 'slide' | 'code' | 'suggestions';

export function offerPastesTo(stage: PasteStage, rule: PasteRule): void {
  offered[stage] = rule;
}

export function installPasteHandler(): void {
  document.addEventListener('paste', onPaste);
  document.addEventListener('copy', onCopy);
  document.addEventListener('cut', onCut);
  installFetchedPictures();
  installCutLines();
}

const offered: Partial<Record<PasteStage, PasteRule>> = {};

const RULES: PasteRule[] = [
  (event, host) => offered.grid?.(event, host) ?? false,
  (event, host) => offered.slide?.(event, host) ?? false,
  refuse,
  (event, host) => offered.code?.(event, host) ?? false,
  (event, host) => offered.suggestions?.(event, host) ?? false,
  lineForSheetCell,
  pictureFiles,
  markup,
  plainText,
];

function onPaste(event: ClipboardEvent): void {
  if (!event.clipboardData || !isForThePage(event)) return;
  const host = editingElement?.contains(event.target as Node) ? editingElement : null;
  for (const rule of RULES) if (rule(event, host)) return;
}

function onCopy(event: ClipboardEvent): void {
  if (!isForThePage(event)) return;
  if (!editingElement) copySelected(event);
  else if (isCaretTextHost(editingElement)) writeDocClipboard(event, editingElement);
}

/** A table or an object of a document, taken by its grip: nobody is writing then. Answers whether there was one. */
function copySelected(event: ClipboardEvent): boolean {
  const el = selectedElement;
  if (!el?.closest(DOC_TAB) || multiSelectedElements.length || getSelection()?.isCollapsed === false)
    return false;
  event.clipboardData!.setData('text/html', keepCopies([el]));
  // biome-ignore lint/performance/useDomNodeTextContent: cells and lines are parted as they are seen.
  event.clipboardData!.setData('text/plain', (el as HTMLElement).innerText);
  event.clipboardData!.setData(OWN_COPY_TYPE, ENDS_LINE);
  event.preventDefault();
  return true;
}

function onCut(event: ClipboardEvent): void {
  const host = editingElement;
  if (!isForThePage(event)) return;
  if (!host) {
    const el = selectedElement;
    if (el && copySelected(event)) takeCopied(el);
    return;
  }
  if (!isCaretTextHost(host)) return;
  keepControls();
  if (!writeDocClipboard(event, host)) return;
  // The browser would announce what it is about to delete; whoever tracks changes takes it from there.
  const deletion = new InputEvent('beforeinput', { inputType: 'deleteByCut', bubbles: true, cancelable: true });
  if (!host.dispatchEvent(deletion)) return;
  cutSelected(host);
}

/** What is pasted or typed at once stands where it was. */
function takeCopied(el: Element): void {
  const [tab, holder, below] = [el.closest<HTMLElement>(DOC_TAB), el.parentElement, nextAuthored(el)];
  applyToolbarAction({ command: 'deleteSingleElement' });
  noteCut();
  noteCutStep();
  if (!tab || el.isConnected || !holder?.isConnected) return;
  startTextEditing(tab, { quiet: true, keepCaret: true });
  if (isTextLeafBlock(below)) getSelection()?.collapse(below, 0);
  else
    getSelection()?.collapse(holder, below ? [...holder.childNodes].indexOf(below) : holder.childNodes.length);
}

/** A field of the page, a tool of the editor and a game in play have a clipboard of their own. */
function isForThePage(event: ClipboardEvent): boolean {
  const target = elementOf(event.target);
  if (!__EDITOR_MODE_DETECT__ || event.defaultPrevented || !target) return false;
  return !target.closest('input, textarea, select') && !isForTool(event) && !playOwns(event);
}

function refuse(event: ClipboardEvent, host: HTMLElement | null): boolean {
  const place = getSelection()?.anchorNode;
  const block = (place && elementOf(place)) ?? host;
  const isRefused = blockedByReadOnly() || (block !== null && isElementLockedByAI(block));
  if (isRefused) event.preventDefault();
  return isRefused;
}

/** Office programs add a picture of every table: files are only meant when there are no words beside them. */
export function pastedFiles(data: DataTransfer): File[] {
  const files = [...data.files].filter(({ type }) => type.startsWith('image/'));
  return holdsNamesOnly(data.getData('text/plain'), data.files) && !wordsIn(data.getData('text/html'))
    ? files
    : [];
}

function pictureFiles(event: ClipboardEvent, host: HTMLElement | null): boolean {
  const files = pastedFiles(event.clipboardData!);
  if (!files.length) return false;
  event.preventDefault();
  const pictures = picturePlaceholders(files);
  if (host) {
    writesAsOneStep('Paste picture', () => changeAsStep('Paste picture', () => placePictures(pictures, host)));
  } else {
    placePageBlock(pictures[0]!);
    pictures[0]!.after(...pictures.slice(1));
  }
  uploadPasted(files, pictures, elementOf(event.target));
  return true;
}

/** A sheet shows a cell on one line, and has no place for blocks and pictures in it. Words of a line that was copied here keep their marks. */
function lineForSheetCell(event: ClipboardEvent, host: HTMLElement | null): boolean {
  if (!host?.matches(SHEET_CELL)) return false;
  const data = event.clipboardData!;
  const text = data.getData('text/plain');
  const hasLines = /[\t\r\n]/.test(text);
  const isOwn = data.types.includes(OWN_COPY_TYPE) && data.getData(OWN_COPY_TYPE) !== ENDS_LINE;
  if (isOwn && !hasLines) return false;
  event.preventDefault();
  typeText(hasLines ? oneLine(text) : text);
  return true;
}

const SHEET_CELL = '[data-lx-sheet-tab] :is(td, th)';

/** As blocks, for a place that has none yet. Null without words. */
export function pastedWords(data: DataTransfer): DocumentFragment | null {
  const [html, text] = [data.getData('text/html'), data.getData('text/plain')];
  const content = document.createDocumentFragment();
  if (wordsIn(html)) {
    content.append(readMarkup(html, data, data.types.includes(OWN_COPY_TYPE)));
    if (!content.querySelector(BLOCKS)) {
      const line = document.createElement('p');
      line.append(content);
      content.append(line);
    }
  } else if (text.trim()) content.append(...linesAsParagraphs(document, text));
  return content.textContent.trim() ? content : null;
}

const BLOCKS = 'p, h1, h2, h3, h4, h5, h6, ul, ol, table, blockquote, pre, div, figure';

function wordsIn(html: string): boolean {
  return /\S/.test(html.replace(/<(style|title|script)[\s\S]*?<\/\1>|<!--[\s\S]*?-->|<[^>]*>|&nbsp;/gi, ''));
}

function placePictures(pictures: readonly HTMLImageElement[], host: HTMLElement): void {
  const selection = getSelection()!;
  const range = clearSelected(selection, host);
  const content = document.createDocumentFragment();
  content.append(...pictures);
  if (range.startContainer === host && isCaretTextHost(host)) {
    const line = document.createElement('p');
    line.append(content);
    content.append(line);
  }
  range.insertNode(content);
  range.collapse(false);
  selection.removeAllRanges();
  selection.addRange(range);
}

function markup(event: ClipboardEvent, host: HTMLElement | null): boolean {
  const data = event.clipboardData!;
  const html = data.getData('text/html');
  if (!host || !html.trim()) return false;
  const isOwn = data.types.includes(OWN_COPY_TYPE);
  const place = elementOf(getSelection()?.anchorNode) ?? host;
  const content = readMarkup(html, data, isOwn, place);
  if (!content.textContent.trim() && !content.querySelector(SEEN)) return false;
  event.preventDefault();
  if (!place.closest('form')) documents.giveForm(content);
  const media = mediaIn([...content.children]);
  const forms = [...content.querySelectorAll('form')];
  const ownKind = ownKindOf(data.getData(OWN_COPY_TYPE));
  placePasted(content, host, isOwn, isOwn ? ownKind : 'other');
  fetchPastedPictures(media.filter((el) => el.isConnected));
  documents.connectCopiedForms(forms.filter((form) => form.isConnected));
  return true;
}

/** Elsewhere than where it was cut, half a heading has no other half: the words behind the caret are none. */
function ownKindOf(written: string): PastedKind {
  if (written === ENDS_LINE) return 'lines';
  return written === ENDS_WITHIN_LINE && isWhereCutWas() ? 'part' : 'words';
}

const SEEN = 'img, svg, video, audio, iframe, hr, table, math, sup[data-lx-fn]';

/** `place` is where it will stand, if there is such a place yet. */
function readMarkup(html: string, data: DataTransfer, isOwn: boolean, place?: Element): DocumentFragment {
  const content = pastedFragment(html.replace(OFFICE_BALLAST, ''), isOwn);
  if (place && !isOwn) readWrittenNotes(content, place);
  unpackNotes(content);
  readLocalPictures(content, data);
  equationsFromPaste(content, document);
  if (!isOwn) {
    settleForeignMarkup(content, classStylesOf(html));
    takeOutOfLoneCell(content);
  }
  return content;
}

/** Spreadsheets write a single cell as a table. In a text, its words are meant. */
function takeOutOfLoneCell(content: DocumentFragment): void {
  const cells = content.querySelectorAll('td, th');
  const table = cells.length === 1 ? cells[0]!.closest('table')! : null;
  if (!table || content.textContent.trim() !== cells[0]!.textContent.trim()) return;
  // A picture or a line beside it has no words.
  const isAlone = [...content.querySelectorAll(SEEN)].every((el) => el === table || cells[0]!.contains(el));
  if (isAlone && content.children.length === 1) content.replaceChildren(...cells[0]!.childNodes);
}

/** The head of an office document is longer than many a text, and every paragraph ends in a mark of its own. */
const OFFICE_BALLAST =
  /<head[\s>][\s\S]*?<\/head>|<!--[\s\S]*?-->|<!\[(?:if|endif)[^>]*>|<\/?o:p>|(?<=<\w+) class=Mso\w+/gi;

const LOCAL_PICTURE = 'img[src^="file:" i], img[src^="cid:" i], img[src^="blob:" i], img:not([src])';

/** Pictures on the person's disk come along in the rich text; without it there is nothing to show. */
function readLocalPictures(content: DocumentFragment, data: DataTransfer): void {
  const pictures = content.querySelectorAll(LOCAL_PICTURE);
  const found = pictures.length ? picturesInRtf(data.getData('text/rtf')) : [];
  for (const [index, picture] of pictures.entries()) {
    const address = found[index];
    if (address) picture.setAttribute('src', address);
    else picture.remove();
  }
}

function plainText(event: ClipboardEvent, host: HTMLElement | null): boolean {
  if (!host) return false;
  const text = event.clipboardData!.getData('text/plain');
  const formulas = texParagraphs(document, text);
  if (formulas || (!isCaretTextHost(host) && /[\r\n]/.test(text))) {
    event.preventDefault();
    const content = document.createDocumentFragment();
    content.append(...(formulas ?? linesAsParagraphs(document, text)));
    placePasted(content, host, true);
    return true;
  }
  let outcome: CaretPlace | true | null = null;
  writesAsOneStep('Paste', () =>
    changeAsStep('Paste', () => {
      outcome = pastePlainIntoDocument(event, host, (node) => blockIn(host, node));
    }),
  );
  if (outcome) showPasted();
  // What the browser pastes is a step of its own, too.
  else setTimeout(() => hooksOf(host).__veskaruneCheckpointFlush?.());
  return true;
}
