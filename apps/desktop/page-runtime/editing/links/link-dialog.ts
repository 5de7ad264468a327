/**
 * Links as a person makes and changes them: for selected words, at the caret, on a selected element. The card asks for
 * the address; afterwards the person goes on where they were writing.
 */

import { commandLetter } from '#shared/frame/command-letter.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import { rangeFromTextOffsets, textOffsetsOf } from '../../core/ai-edits/text-offsets.ts';
import { i18n } from '../../core/frame/frame-strings.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { applyMultiLink, reportMultiApplyOutcome } from '../../core/multi-selection/multi-format.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { elementAt, nearestListBlock } from '../blocks/chosen-blocks.ts';
import { placeInsertedBlock, recordInsertedElement } from '../caret/inserted-blocks.ts';
import { revealInserted } from '../caret/landing-caret.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { editingElement, savedRange } from '../session/editing-state.ts';
import { restoreSelection } from '../session/selection-memory.ts';
import { caretContextFor, DOC_TAB, isCaretTextHost } from '../session/text-hosts.ts';
import { startTextEditing } from '../session/text-session.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';
import { caretElsewhere } from '../toolbar/element-look.ts';
import {
  contextMenuTextOffsets,
  contextMenuTextRange,
  linkActionForSelection,
} from '../toolbar/link-choice.ts';
import { wordRangeAt } from '../words/word-range.ts';
import { selectedCodeLink } from './code-link.ts';
import { __normalizeLinkUrl } from './link-address.ts';
import { type LinkChoice, openLinkCard } from './link-card.ts';
import {
  changeLink,
  insertLinkText,
  type LinkAddress,
  linkElement,
  linkWords,
  removeLink,
} from './link-changes.ts';
import { __stampLinkAttrs } from './link-look.ts';
import { __returnCaretFromLinkDialog, docLinkPlaces } from './link-places.ts';
import { __isUsablePartialRange, linkAround } from './new-link.ts';

/**
 * askHere looks up the command of linkActionForSelection in this table without a check, so each
 * command which that can answer needs an entry.
 */
export const LINK_COMMANDS: ToolbarCommands = { addLink, editLink, insertLink };

/** Control and K, as everywhere, while a text is open. */
export function installLinkKey(): void {
  document.addEventListener('keydown', (event) => {
    // The comparison wants exactly one of the two keys: Control or Command with K counts, both
    // together do not.
    const isKey = commandLetter(event) === 'k' && event.ctrlKey !== event.metaKey;
    if (!isKey || event.shiftKey || event.altKey || event.defaultPrevented) return;
    // Outside the open text the key is left to the browser and to other listeners.
    if (!editingElement?.contains(event.target as Node)) return;
    event.preventDefault();
    event.stopPropagation();
    askHere();
  });
}

/** For the selected words, the link at the caret, or the word there. */
function askHere(): void {
  const action = linkActionForSelection();
  if (action) LINK_COMMANDS[action.command]!(action);
  else askAtCaret();
}

/** Opens the card for a link that is there. */
export function __openEditLinkEditor(link: HTMLAnchorElement): void {
  // The card stands at the whole content of the link, and the link is handed over rather than
  // looked up from the words.
  ask(contentOf(link), link);
}

function editLink({ value = '' }: ToolbarAction): void {
  const link = linkAround(elementAt(value));
  if (link) __openEditLinkEditor(link);
}

/** For the selected words, or those that were when the command was offered; else for all of the element that it names. */
function addLink({ value = '' }: ToolbarAction): void {
  const el = elementAt(value);
  const selection = getSelection();
  const offsets = contextMenuTextOffsets;
  const host = offsets && document.querySelector(selectorForElementId(offsets.hostId));
  // The first range that holds something and, if an element is named, touches it. The live
  // selection goes before the saved one, then comes the range of the context menu. Its offsets
  // come last; they are resolved against the element that bears the id now, so they can still work
  // after its nodes were replaced.
  const words = [
    selection?.rangeCount ? selection.getRangeAt(0) : null,
    savedRange,
    contextMenuTextRange,
    host && rangeFromTextOffsets(host, offsets.start, offsets.end),
  ].find((range) => range && !range.collapsed && (!el || range.intersectsNode(el)));
  // Cloned, because the range may belong to the selection, which moves when the card takes the
  // keyboard.
  if (words) ask(words.cloneRange());
  else if (el) ask(contentOf(el));
}

/** The address comes with the command, or is asked for. */
function insertLink({ value = '' }: ToolbarAction): void {
  const chosen = chosenElements();
  if (!value.trim()) {
    if (chosen.length) askForChosen(chosen);
    else askHere();
    return;
  }
  const href = addressFor(value);
  // accepts comes first and shows its own message, so a refused address is explained in a
  // read-only page, too.
  if (!accepts(value) || blockedByReadOnly()) return;
  const address = { href };
  // Elements selected as a whole go before an open text, and only without either does the link get
  // its own line. If a text is open but the range lies outside it, nothing is inserted.
  if (chosen.length) linkChosen(chosen, address);
  else if (editingElement) {
    const selection = getSelection();
    // With no words selected, the remembered selection is brought back, and the range must be read
    // only after that. The selection object is live, so it need not be fetched again.
    if (!selection?.rangeCount || selection.isCollapsed) restoreSelection();
    const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
    if (range && editingElement.contains(range.commonAncestorContainer))
      goOnBehind(linkTextAt(range, address, value.trim()));
  } else {
    insertLine(address, value.trim());
  }
}

/** What is selected as a whole, and becomes the link. None while the person is in a text. */
function chosenElements(): readonly Element[] {
  if (multiSelectedElements.length) return [...multiSelectedElements];
  const isInText = editingElement && (selectedElement?.contains(editingElement) || caretElsewhere());
  return selectedElement && !isInText ? [selectedElement] : [];
}

/**
 * A single element goes through linkElement, whose null, for an element in which no link can
 * stand, turns into a message. An empty list, as when the elements vanished while the card was
 * open, does nothing.
 */
function linkChosen(els: readonly Element[], address: LinkAddress): void {
  const [el] = els as readonly HTMLElement[];
  if (els.length > 1) applyMultiLink(els, address.href, address.newTab);
  else if (el && !runDocumentTool((host) => linkElement(host, el, address)))
    reportMultiApplyOutcome(0, 1, i18n('multiFormat.linkNeedsText'));
}

function askForChosen(els: readonly Element[]): void {
  const [el] = els;
  // A single element that is a link, lies in one or holds one gets that link edited. Several
  // elements are always asked for anew, even if some have links.
  const there = els.length === 1 ? (el!.closest('a[href]') ?? el!.querySelector('a[href]')) : null;
  if (there) {
    __openEditLinkEditor(there as HTMLAnchorElement);
    return;
  }
  if (blockedByReadOnly()) return;
  // Ids are kept instead of the elements, so that onClose can find those that stand in the page by
  // then.
  const ids = els.map(getOrAssignElementId);
  const words = document.createRange();
  // Only tells the card where to stand and what to mark: at the first element. The link itself
  // goes to all the ids.
  words.selectNode(el!);
  const writing = editingElement;
  openLinkCard({
    words,
    href: null,
    newTab: false,
    places: el!.closest(DOC_TAB) ? docLinkPlaces() : [],
    accepts,
    onClose(outcome) {
      if (writing?.isConnected) startTextEditing(writing, { quiet: true, keepCaret: true });
      writeAt(editingElement);
      // The card offers removal only for a link with an href, so 'remove' does not occur here; the
      // check narrows the type.
      if (outcome && outcome !== 'remove')
        linkChosen(liveElementsByIds(ids), { href: addressFor(outcome.href), newTab: outcome.newTab });
    },
  });
}

/** Nobody writes, and nothing is selected: the link gets a line of its own. */
function insertLine({ href }: LinkAddress, words: string): void {
  const line = document.createElement('p');
  const link = document.createElement('a');
  link.textContent = words;
  line.append(link);
  placeInsertedBlock(line);
  __stampLinkAttrs(link, href);
  // Recorded only after the link has its attributes, so that the record holds the finished line.
  recordInsertedElement(line);
  revealInserted(line);
}

function contentOf(el: Element): Range {
  const all = document.createRange();
  all.selectNodeContents(el);
  return all;
}

/**
 * Takes the word around the caret. Without a block or a word there, the bare caret goes to the
 * card, and the name from the card becomes the text of the link.
 */
function askAtCaret(): void {
  const selection = getSelection();
  if (!selection?.rangeCount) return;
  const caret = selection.getRangeAt(0).cloneRange();
  const block = nearestListBlock(caret.startContainer);
  ask((block && wordRangeAt(block, caret)) ?? caret);
}

/**
 * Takes two bearings before the card opens, one for the words and one for the selection, and
 * resolves both when it closes. Then the text is opened again, the selection is put back, and only
 * after that is the outcome written.
 */
function ask(words: Range, link = linkAround(words.commonAncestorContainer)): void {
  if (blockedByReadOnly()) return;
  const writing = editingElement;
  const selection = getSelection();
  const wordsNow = keepWords(words);
  // Kept apart from the words: with the caret after "ho" in "house" the link is for the whole
  // word, but closing the card without a choice has to bring the caret back to its spot.
  const placeNow = selection?.rangeCount ? keepWords(selection.getRangeAt(0).cloneRange()) : wordsNow;
  const inDocument = words.startContainer.parentElement?.closest('[data-lx-doc-tab]');
  openLinkCard({
    words,
    href: link?.getAttribute('href') ?? null,
    newTab: link?.target === '_blank',
    places: inDocument ? docLinkPlaces() : [],
    accepts,
    onClose(outcome) {
      const range = wordsNow();
      if (writing?.isConnected) startTextEditing(writing, { quiet: true, keepCaret: true });
      // editingElement is a live import and is read again here, because starting the session may
      // have changed it since writing was noted.
      writeAt(editingElement);
      select(placeNow());
      // Without a range the words are gone or read differently, and nothing is written. A link
      // that has left the page counts as none, so the words are linked instead of a detached
      // element being changed.
      if (outcome && range) goOnBehind(write(outcome, range, link?.isConnected ? link : null));
    },
  });
}

/** Answers the link behind which the caret goes, if any. */
function write(outcome: LinkChoice | 'remove', range: Range, link: HTMLAnchorElement | null): Element | null {
  if (outcome === 'remove') {
    // A link that is gone by now needs no removal.
    if (link) runDocumentTool((host) => removeLink(host, link));
    return null;
  }
  const address = { href: addressFor(outcome.href), newTab: outcome.newTab };
  if (!link) return linkTextAt(range, address, outcome.name);
  return runDocumentTool((host) => changeLink(host, link, address));
}

/**
 * Picks the change by what is at the range: a link around it is changed, a bare caret gets new
 * text, and words are linked. If an open text is neither a caret text host nor has a usable part
 * selected, the link goes to the whole element.
 */
function linkTextAt(range: Range, address: LinkAddress, name: string): Element | null {
  return runDocumentTool((host) => {
    const link = linkAround(range.commonAncestorContainer);
    const open = editingElement;
    // Links must not be nested in HTML, so one that is there gets the new address.
    if (link) return changeLink(host, link, address);
    if (range.collapsed) return insertLinkText(host, range, name, address);
    const isPart = !open || isCaretTextHost(open) || __isUsablePartialRange(range, open);
    // When isPart is false, open cannot be null, since a missing open text already makes it true.
    return isPart ? linkWords(host, range, address) : linkElement(host, open, address);
  });
}

/** "word count" is what somebody looks for, and leads nowhere. */
function accepts(typed: string): boolean {
  // Finds two or more words with none of the signs / . : # ? in them. "word count" is refused,
  // while "two words. Three" passes because of its dot. Empty input is refused as well, since
  // addressFor answers nothing for it.
  const areWords = /^[^/.:#?]+\s[^/.:#?]+$/.test(typed.trim());
  if (addressFor(typed) && !areWords) return true;
  showToast(i18n('linkBlockedUnsafeScheme'));
  return false;
}

/** Who writes a mail address means a mail. */
function addressFor(typed: string): string {
  const address = typed.trim();
  return __normalizeLinkUrl(/^[^\s@/:]+@[^\s@/:]+\.[^\s@/:]+$/.test(address) ? `mailto:${address}` : address);
}

/** How to find the words again, also when the block around them was replaced meanwhile. */
function keepWords(range: Range): () => Range | null {
  const text = range.toString();
  const block = nearestListBlock(range.startContainer);
  // The id has to be given now, while the block is still there, for a replacement with the same id
  // to be found later.
  const blockId = block && getOrAssignElementId(block);
  const offsets = block && textOffsetsOf(range, block);
  return () => {
    // The range itself is the best answer as long as it is in the page and still reads the same.
    if (range.startContainer.isConnected && range.toString() === text) return range;
    const now = blockId ? document.querySelector(selectorForElementId(blockId)) : null;
    const found = now && offsets && rangeFromTextOffsets(now, offsets.start, offsets.end);
    // The offsets may cover other words after an edit. Then the answer is null, so that no link
    // lands on the wrong text.
    return found?.toString() === text ? found : null;
  };
}

/**
 * After a removal there is no link, and the caret stays where ask put it.
 */
function goOnBehind(link: Element | null): void {
  // A QR code stays selected.
  if (!link || link === selectedCodeLink()) return;
  if (caretContextFor(link)) {
    __returnCaretFromLinkDialog(link, link.parentElement);
  } else if (editingElement?.contains(link)) {
    const behind = document.createRange();
    // A new range begins at the top of the document, so moving its start behind the link takes its
    // end along and leaves a bare caret.
    behind.setStartAfter(link);
    select(behind);
  }
}

function select(range: Range | null): void {
  // Only a range within the open text is selected; for any other, the present selection stays as
  // it is.
  if (!range || !editingElement?.contains(range.commonAncestorContainer)) return;
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}
