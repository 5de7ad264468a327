/** What a person does with the pages of a document: their paper, where one ends, and what stands in their margins. */
import {
  BREAK_ATTR,
  COLUMNS_ATTR,
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  DOC_MODE_ATTR,
  FIELD_ATTR,
  PAGE_MARGIN_ATTR,
  PAGE_ORIENTATION_ATTR,
  PAGE_SIZE_ATTR,
} from '#shared/documents/document-markup.ts';
import { lengthToInches } from '#shared/documents/page-setup.ts';
import type { PageSetupChange } from '#shared/documents/tool-commands.ts';
import { removeElementIds } from '#shared/page/dom/id-marks.ts';
import {
  DOC_DEFAULTS,
  DOC_MODES,
  DOC_PAGE_ORIENTATIONS,
  DOC_PAGE_SIZES,
} from '#shared/page/format/document-values.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { cleanEditorChromeFrom } from '../../core/operations/clean-markup.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { TEXT_BLOCKS } from '../../editing/blocks/chosen-blocks.ts';
import { caretAtBlockEnd, caretAtBlockStart } from '../../editing/caret/block-edges.ts';
import { lineBehind } from '../../editing/caret/landing-caret.ts';
import { placeInText } from '../../editing/caret/place-in-text.ts';
import { clearSelected } from '../../editing/clipboard/pasted-blocks.ts';
import { splitOff } from '../../editing/keys/block-joins.ts';
import { goOnFrom } from '../../editing/lists/numbers-going-on.ts';
import { currentTab } from '../../editing/session/document-places.ts';
import { INNER_BLOCKS, isTextLeafBlock } from '../../editing/session/text-hosts.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { settleColumnBreak } from '../columns/column-breaks.ts';
import { applyDocPageSetup } from '../document-look.ts';
import { changeAtCaret } from '../writing/at-caret.ts';
import { storedHead } from './running-heads.ts';

/**
 * Without a value, page setup reads an empty object, and no setting is changed. A break of any
 * kind but column is taken as a page break.
 */
export function installPageCommands(): void {
  registerToolbarCommands({
    docPageSetup: ({ value = '{}' }) => setUpPages(JSON.parse(value) as PageSetupChange),
    insertBreak: ({ value }) => insertBreak(value === 'column' ? 'column' : 'page'),
    insertRunningHeader: () => insertHead('header'),
    insertRunningFooter: () => insertHead('footer'),
  });
}

function setUpPages({ mode, size, orientation, margin }: PageSetupChange): void {
  const setup: Record<string, string | null> = {};
  // A value that equals the default is handed on as null instead of being spelled out. Settings
  // that weren't asked for, or that fail the checks below, get no entry at all.
  const set = (name: string, value: string, byDefault: string) => {
    setup[name] = value === byDefault ? null : value;
  };
  if (mode && DOC_MODES.includes(mode)) set(DOC_MODE_ATTR, mode, DOC_DEFAULTS.mode);
  if (size && DOC_PAGE_SIZES.includes(size)) set(PAGE_SIZE_ATTR, size, DOC_DEFAULTS.pageSize);
  if (orientation && DOC_PAGE_ORIENTATIONS.includes(orientation)) {
    set(PAGE_ORIENTATION_ATTR, orientation, DOC_DEFAULTS.orientation);
  }
  // A margin that can't be read as a length counts as -1 and is dropped, as negative ones are,
  // while a length of zero passes. What is kept is the text as given, not the inches.
  if (margin && (lengthToInches(margin) ?? -1) >= 0) set(PAGE_MARGIN_ATTR, margin, DOC_DEFAULTS.margin);
  applyDocPageSetup(setup, 'Page setup');
}

/** What stands behind the caret begins the next page or column. */
function insertBreak(kind: 'page' | 'column'): void {
  changeAtCaret(kind === 'page' ? 'Page break' : 'Column break', ({ startContainer }, host) => {
    const section = kind === 'column' ? elementOf(startContainer)?.closest(`[${COLUMNS_ATTR}]`) : null;
    // A break inside a running header or footer does nothing, and says nothing.
    const isInHead = elementOf(startContainer)?.closest(`[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`);
    if (isInHead) return;
    if (kind === 'column' && !section) {
      showToast(tr('toolDialogs.columnBreak.none'));
      return;
    }
    // From a footnote the place moves to the mark in the text. The caret then goes to the end of
    // the line with that mark, so the line stays whole and the break comes below it.
    const mark = placeInText(startContainer);
    const line = mark !== startContainer && (mark as Element).closest(TEXT_BLOCKS);
    if (line) getSelection()!.collapse(line, line.childNodes.length);
    // The selection is cleared after the caret may have moved, and the range that comes back is
    // used from here on: the one handed in may no longer fit.
    const caret = clearSelected(getSelection()!, host);
    const el = elementOf(caret.startContainer)!;
    let block = el as HTMLElement;
    // Climbs to the block that is a direct child of the section, for a column break, or else of
    // the host. If the caret stands in the host itself, the climb ends at the host.
    while (block.parentElement && block !== host && block.parentElement !== (section ?? host)) {
      block = block.parentElement;
    }
    const rule = document.createElement('hr');
    rule.setAttribute(BREAK_ATTR, kind);
    // Three outcomes: the rule goes before the part that was split off, at the caret if that is in
    // no block, or after the block if nothing stands behind the caret.
    const next = block === host ? null : partBehind(block, caret);
    if (next) next.before(rule);
    else if (block === host) caret.insertNode(rule);
    else block.after(rule);
    settleColumnBreak(rule);
    // The part may be a list or a section, so the caret looks for the first line in it, outermost
    // first. Without one, it goes to the line behind the rule.
    const first = next && [next, ...next.querySelectorAll('*')].find(beginsWithWords);
    getSelection()?.collapse(first ?? lineBehind(rule), 0);
  });
}

/** What of a block stands behind the caret, as a block of its own; null where nothing does. */
function partBehind(block: HTMLElement, caret: Range): HTMLElement | null {
  // The end is asked about before the start: a block where the caret is at both, as an empty one
  // can be, has nothing behind it.
  if (caretAtBlockEnd(caret, block)) return null;
  if (caretAtBlockStart(caret, block)) return block;
  const inner = [...block.children].find((child) => child.contains(caret.startContainer));
  const isRow = block.localName === 'li';
  // The rows below a row go with its last words.
  const isLine: boolean = isTextLeafBlock(block) || (isRow && !inner?.matches(INNER_BLOCKS));
  if (isLine) return splitOff(block, caret);
  // Blocks that aren't parted, such as tables, answer null, and the break then comes after the
  // whole of them.
  if (!inner || !block.matches(PARTED)) return null;
  // Works from the inside out: the innermost block is split first, and each one around it takes
  // that part and all that follows into a copy of itself.
  let first = partBehind(inner as HTMLElement, caret);
  if (isRow && !first) return null;
  // With the caret before c in a row a that holds b and c, the list with c moves out to stand
  // behind row a. The list around them then takes it along with row d, and a isn't repeated after
  // the break.
  if (isRow && first?.matches('ul, ol') && !first.nextElementSibling) {
    // Their own row stays on the page before.
    block.after(first);
    return first;
  }
  if (!first) {
    // Whoever writes on doesn't write into the next line.
    first = document.createElement(block.matches('ul, ol') ? 'li' : 'p');
    first.append(document.createElement('br'));
    inner.after(first);
  }
  // The copy is shallow: it keeps the attributes, so a section stays in columns, but none of the
  // content. Ids are taken off, as two elements must not share one.
  const rest = block.cloneNode(false) as HTMLElement;
  cleanEditorChromeFrom(rest);
  removeElementIds(rest);
  rest.removeAttribute('id');
  for (let next: ChildNode | null = first; next; ) {
    const moved: ChildNode = next;
    // The next sibling is read before the move, since appending takes the node away from its old
    // neighbours.
    next = moved.nextSibling;
    rest.append(moved);
  }
  // By now the old list holds just the rows before the break, and the new one goes on from their
  // numbers.
  if (block.localName === 'ol') goOnFrom(rest, block);
  block.after(rest);
  return rest;
}

/** A line, or a row with others below its words. */
function beginsWithWords(el: Element): boolean {
  if (el.localName !== 'li') return isTextLeafBlock(el);
  // White space before the first element doesn't count as words. A row that begins with an inner
  // block is passed over, so that the caret lands in the line inside it; an empty row is accepted.
  const begin = [...el.childNodes].find((node) => node instanceof Element || node.textContent?.trim());
  return !(begin instanceof Element && begin.matches(INNER_BLOCKS));
}

/** Tables stay whole. */
const PARTED = `ul, ol, li, blockquote, [${COLUMNS_ATTR}]`;

/** A footer begins with the number of its page; a header waits for words. */
function insertHead(which: 'header' | 'footer'): void {
  const tab = currentTab();
  if (!tab || blockedByReadOnly()) return;
  const known = storedHead(tab, which);
  // A tab that already has one gets no second: the caret goes to the start of its first line, and
  // nothing is changed.
  if (known) {
    getSelection()?.collapse(known.firstElementChild ?? known, 0);
    return;
  }
  const head = document.createElement(which);
  head.setAttribute(which === 'header' ? DOC_HEADER_ATTR : DOC_FOOTER_ATTR, '');
  const line = document.createElement('p');
  head.append(line);
  changeAtCaret(which === 'header' ? 'Header' : 'Footer', () => {
    if (which === 'header') {
      // An empty paragraph needs the line break to have a height and a place for the caret.
      line.append(document.createElement('br'));
      tab.prepend(head);
    } else {
      const number = document.createElement('span');
      number.setAttribute(FIELD_ATTR, 'page');
      number.setAttribute('contenteditable', 'false');
      number.textContent = '1';
      line.append(number);
      tab.append(head);
    }
    // Offset 0 is before the number in a footer, so typed words come in front of it.
    getSelection()?.collapse(line, 0);
  });
}
