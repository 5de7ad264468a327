/**
 * All places of the selected words at once: they are shown together, and a format that is chosen then is for every one of
 * them. The next press or key that is not such a format lets them go.
 */

import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { chromeStyle, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { isInlineFormat, selectionAllHas } from '../blocks/inline-format.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { currentTab } from '../session/document-places.ts';
import { applyToolbarAction, type ToolbarCommands } from '../toolbar/dispatcher.ts';
import { formatSelection, recordFormatsElsewhere } from '../toolbar/format-command.ts';
import { foldText } from './folded-text.ts';

const MATCH_FORMATS: readonly CommandName[] = [
  'bold',
  'italic',
  'underline',
  'strikethrough',
  'subscript',
  'superscript',
  'foreColor',
  'backColor',
  'fontName',
  'fontSize',
  'removeFormat',
];

/** The formats come here first, and go on to the selection when no matches are shown. */
export const MATCH_COMMANDS: ToolbarCommands = {
  docSelectMatching: () => void selectMatching(),
  ...Object.fromEntries(
    MATCH_FORMATS.map((name) => [
      name,
      (action: ToolbarAction) => {
        if (!formatMatches(action)) formatSelection(action);
      },
    ]),
  ),
};

export function initMatchSelect(): void {
  recordFormatsElsewhere(() => looping);
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (matches.length && !isOverlayElement(target)) clearMatches();
    },
    true,
  );
  document.addEventListener('keydown', onKey, true);
}

/** Answers how many places there are, the selected one included. */
export function selectMatching(): number {
  const selection = getSelection();
  const words = (selection?.toString() ?? '').replace(/\s+/g, ' ').trim();
  const tab = currentTab();
  matches = [];
  if (!words || words.length > LONGEST_WORDS || !tab) {
    paint();
    return 0;
  }
  for (const block of tab.querySelectorAll(TEXT_BLOCKS)) {
    const folded = foldText(block);
    for (let at = folded.text.indexOf(words); at >= 0; at = folded.text.indexOf(words, at + words.length)) {
      matches.push({ block, at, words });
    }
  }
  paint();
  postToHost('doc:ui', { matches: matches.length });
  const range = selection!.getRangeAt(0).cloneRange();
  writeAt(elementOf(range.startContainer)?.closest<HTMLElement>('[contenteditable="true"]'));
  select(range);
  return matches.length;
}

/** Where the matches stand, for whoever formats them when they are no longer shown. */
export function matchPlaces(): (() => Range | null)[] {
  return matches.map((match) => () => rangeOf(match));
}

/** Gives every match the format, as one undo step. False when the action is not for them. */
export function formatMatches(action: ToolbarAction): boolean {
  if (looping || !matches.length || !MATCH_FORMATS.includes(action.command)) return false;
  const live = matches.filter((match) => rangeOf(match));
  if (!live.length) {
    clearMatches();
    return false;
  }
  runDocumentTool((host) => {
    const blocks = new Set(live.map(({ block }) => block as HTMLElement));
    const before = [...blocks].map((el) => ({ el, before: el.outerHTML }));
    const chosen = live.find(isSelected);
    looping = true;
    try {
      for (const match of lacking(action.command, live)) {
        select(rangeOf(match)!);
        applyToolbarAction(action);
      }
    } finally {
      looping = false;
    }
    const range = chosen && rangeOf(chosen);
    if (range) select(range);
    const changed = before.filter(({ el, before: html }) => el.isConnected && el.outerHTML !== html);
    host.commit(changed, `Format ${live.length} matches`);
  });
  paint();
  return true;
}

/** Formats that switch are given to those without it, and taken only when all have it. */
function lacking(command: string, live: readonly Match[]): readonly Match[] {
  if (!isInlineFormat(command)) return live;
  const without = live.filter((match) => !selectionAllHas(rangeOf(match)!, command, match.block));
  return without.length ? without : live;
}

/**
 * Words of a block, by their place in its folded text: the browser cuts texts when it formats them, and ranges in them are
 * lost.
 */
interface Match {
  block: Element;
  at: number;
  words: string;
}

function rangeOf({ block, at, words }: Match): Range | null {
  const folded = foldText(block);
  const isThere = block.isConnected && folded.text.startsWith(words, at);
  return isThere ? folded.rangeOf(at, at + words.length) : null;
}

const HIGHLIGHT = 'lx-matches';
const LONGEST_WORDS = 300;
const MATCH_KEYS: Readonly<Record<string, CommandName>> = { KeyB: 'bold', KeyI: 'italic', KeyU: 'underline' };

/** In document order. */
let matches: Match[] = [];
/** The matches are being formatted one by one; what changes is recorded at the end. */
let looping = false;

function onKey(event: KeyboardEvent): void {
  if (!matches.length || ['Shift', 'Alt', 'Meta', 'Control'].includes(event.key)) return;
  const command = MATCH_KEYS[event.code];
  if (!command || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) {
    clearMatches();
    return;
  }
  event.preventDefault();
  event.stopImmediatePropagation();
  applyToolbarAction({ command });
}

function isSelected(match: Match): boolean {
  const selection = getSelection();
  const range = rangeOf(match);
  if (!selection?.rangeCount || !range) return false;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  return (
    range.comparePoint(startContainer, startOffset) === 0 && range.comparePoint(endContainer, endOffset) === 0
  );
}

function clearMatches(): void {
  matches = [];
  paint();
}

function paint(): void {
  if (!CSS.highlights) return;
  if (!matches.length) {
    CSS.highlights.delete(HIGHLIGHT);
    return;
  }
  chromeStyle(
    'lx-match-select-css',
    'match-select-css',
    `::highlight(${HIGHLIGHT}) { background-color: rgba(26, 115, 232, .28); }`,
  );
  CSS.highlights.set(HIGHLIGHT, new Highlight(...matches.map(rangeOf).filter((range) => range !== null)));
}

function select(range: Range): void {
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range.cloneRange());
}
