/**
 * Spelling and grammar of the document. The frame sends its words to the shell, which has them checked; what is wrong is
 * underlined without touching the page's markup, and mended on command. Where the caret stands in such a place, a card
 * offers what can be done.
 */

import { CHIP, handingOn } from '#shared/documents/dom/chips.ts';
import { type ProofFixes, type ProofIssue, proofIssueId } from '#shared/documents/tool-commands.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { __EDITOR_READONLY, docShellOn } from '../../core/frame/frame-state.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { __asInternal, chromeStyle, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { textsIn } from '../blocks/range-nodes.ts';
import { docLang, documentEditor, runDocumentTool } from '../paragraphs/document-editor.ts';
import { caretInTab, currentTab, documentRoot } from '../session/document-places.ts';
import { sharedEnds } from '../session/text-offsets.ts';
import { docTypingPrefsNow, followTypingPrefs } from '../session/typing-preferences.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';
import { foldText, rangeFor } from './folded-text.ts';
import { closeIssueCard, openIssueCard, shownIssue } from './issue-card.ts';
import { DELETION, type Place, suggestWords } from './suggestion-edits.ts';
import { reportSuggestionsSoon, suggestingAs } from './suggestions.ts';

/** Each command says everything that is to be seen afterwards; a value that can't be read counts as empty. */
export function handleDocProof({ command, value }: ToolbarAction): void {
  if (command === 'docProofread') {
    collect(false);
    return;
  }
  if (command === 'docDefine') {
    const found = wordAtCaret(caretInTab());
    postToHost('doc:ui', { open: 'define', word: '', sentence: '', ...found, lang: docLang() });
    return;
  }
  const fixes = readFixes(value);
  CSS.highlights?.delete(CURRENT);
  const proof = command === 'docProofApply' ? apply(fixes) : null;
  mark(fixes.issues);
  reveal(fixes.current);
  if (proof) postToHost('doc:ui', { proof });
}

export const PROOF_COMMANDS: ToolbarCommands = {
  docProofread: handleDocProof,
  docProofMark: handleDocProof,
  docProofApply: handleDocProof,
  /** Comes without issues, so that nothing stays marked. */
  docProofEnd: handleDocProof,
  docDefine: handleDocProof,
};

export function initDocProof(): void {
  document.addEventListener('pointerup', onPressEnd, true);
  document.addEventListener('keydown', onKey, true);
  document.addEventListener('input', () => checksByItself() && scheduleAutoProof(), true);
  followTypingPrefs(({ spellcheck }) => {
    if (spellcheck) scheduleAutoProof(PREFERENCES_PAUSE_MS);
  });
}

/** Checks the document once the person has stopped typing. */
export function scheduleAutoProof(delay = TYPING_PAUSE_MS): void {
  clearTimeout(autoProof);
  autoProof = setTimeout(() => {
    if (!checksByItself()) return;
    try {
      collect(true);
    } catch (error) {
      console.warn('[doc-proof] auto check failed', String(error).slice(0, 160));
    }
  }, delay);
}

/** Puts words in the place of a range. They take on the look of its first letter. Answers the place behind them. */
export function replaceRange(range: Range, text: string): Place {
  const { startContainer: start, startOffset, endContainer: end, endOffset } = range;
  if (!(start instanceof Text) || !(end instanceof Text)) return { node: start, offset: startOffset };
  handingOn([start.parentElement, end.parentElement], () => {
    if (start === end) {
      start.replaceData(startOffset, endOffset - startOffset, text);
      return;
    }
    const walker = document.createTreeWalker(range.commonAncestorContainer, NodeFilter.SHOW_TEXT);
    walker.currentNode = start;
    while (walker.nextNode() && walker.currentNode !== end) (walker.currentNode as Text).data = '';
    end.deleteData(0, endOffset);
    start.replaceData(startOffset, start.length - startOffset, text);
  });
  return { node: start, offset: startOffset + text.length };
}

/** The selected words, else the word around the caret, and the text of the block around it. */
export function wordAtCaret(caret: Range | null): { word: string; sentence: string } | null {
  if (!caret) return null;
  const block = documentEditor.blockOf(caret.startContainer);
  const sentence = oneLine(block?.textContent ?? '').slice(0, LONGEST_SENTENCE);
  let word = oneLine(caret.toString());
  const { startContainer: text, startOffset } = caret;
  if (caret.collapsed && text instanceof Text) {
    const before = /[\p{L}\p{M}\p{N}'\u2019-]*$/u.exec(text.data.slice(0, startOffset))![0];
    const after = /^[\p{L}\p{M}\p{N}'\u2019-]*/u.exec(text.data.slice(startOffset))![0];
    word = (before + after).replace(/^['\u2019-]+|['\u2019-]+$/g, '');
  }
  return word && word.length <= LONGEST_WORD ? { word, sentence } : null;
}

/** The marked issue that the bare caret stands in or at. */
export function issueAtCaret(): { issue: ProofIssue; range: Range } | null {
  const selection = getSelection();
  if (selection?.rangeCount !== 1 || !selection.isCollapsed) return null;
  const { startContainer, startOffset } = selection.getRangeAt(0);
  for (const issue of marked) {
    if (!blockOf(issue)?.contains(startContainer)) continue;
    const range = locate(issue);
    if (range?.comparePoint(startContainer, startOffset) === 0) return { issue, range };
  }
  return null;
}

const SPELLING = 'lx-proof-spell';
const GRAMMAR = 'lx-proof-grammar';
const CURRENT = 'lx-proof-current';

const TYPING_PAUSE_MS = 2500;
const PREFERENCES_PAUSE_MS = 900;
const LONGEST_WORD = 60;
const LONGEST_SENTENCE = 400;
/** An issue so near to the window's edge is scrolled to. */
const NEAR_EDGE_PX = 80;

/** The blocks that the shell's keys name: "b" and the place in this list. */
let blocks: Element[] = [];
let marked: ProofIssue[] = [];
/** Issues that were mended from their card. The shell's command to mend them is still on its way. */
const mendedHere = new Set<string>();
let autoProof: ReturnType<typeof setTimeout> | undefined;

function collect(auto: boolean): void {
  const scope = currentTab() ?? documentRoot();
  if (!scope) return;
  blocks = [...scope.querySelectorAll(TEXT_BLOCKS)];
  const sent = blocks
    .map((block, i) => ({ key: `b${i}`, text: isCode(block) ? '' : foldText(block).text }))
    .filter(({ text }) => text);
  postToHost('doc:ui', { open: 'proofread', auto, blocks: sent, lang: docLang(scope) });
}

function isCode(block: Element): boolean {
  return block.closest('pre') !== null;
}

function checksByItself(): boolean {
  return docTypingPrefsNow().spellcheck && docShellOn && !__EDITOR_READONLY;
}

function readFixes(value = ''): ProofFixes {
  let sent: Partial<ProofFixes>;
  try {
    sent = JSON.parse(value) ?? {};
  } catch {
    sent = {};
  }
  const list = (issues: unknown): ProofIssue[] => (Array.isArray(issues) ? issues : []);
  return {
    apply: list(sent.apply),
    issues: list(sent.issues),
    current: sent.current ?? null,
    caret: sent.caret === true,
  };
}

function mark(issues: readonly ProofIssue[]): void {
  marked = [...issues];
  if (shownIssue && !marked.some((issue) => proofIssueId(issue) === shownIssue)) closeIssueCard();
  CSS.highlights?.delete(SPELLING);
  CSS.highlights?.delete(GRAMMAR);
  if (!CSS.highlights || !marked.length) return;
  declareLook();
  const places = { [SPELLING]: new Highlight(), [GRAMMAR]: new Highlight() };
  for (const issue of marked) {
    const range = locate(issue);
    if (range) places[issue.kind === 'spelling' ? SPELLING : GRAMMAR]!.add(range);
  }
  for (const [name, highlight] of Object.entries(places))
    if (highlight.size) CSS.highlights.set(name, highlight);
}

function reveal(issue: ProofIssue | null): void {
  CSS.highlights?.delete(CURRENT);
  const range = issue && locate(issue);
  if (!range) return;
  declareLook();
  CSS.highlights?.set(CURRENT, new Highlight(range));
  const { top, bottom } = range.getBoundingClientRect();
  if (top >= NEAR_EDGE_PX && bottom <= innerHeight - NEAR_EDGE_PX) return;
  const behavior = prefersReducedMotion() ? 'auto' : 'smooth';
  __asInternal(() => scrollBy({ top: top - innerHeight / 3, behavior }));
}

function mendFromCard(issue: ProofIssue): void {
  const id = proofIssueId(issue);
  if (!apply({ apply: [issue], issues: [], current: null, caret: true }).applied.length) return;
  mendedHere.add(id);
  mark(marked.filter((each) => proofIssueId(each) !== id));
}

function apply({ apply: asked, caret }: ProofFixes): { applied: string[]; missed: string[] } {
  const applied = caret ? asked.map(proofIssueId).filter((id) => mendedHere.delete(id)) : [];
  const issues = asked.filter((issue) => !applied.includes(proofIssueId(issue)));
  if (issues.length) {
    runDocumentTool((host) => {
      const before = new Map<HTMLElement, string>();
      for (const issue of issues) {
        const block = blockOf(issue) as HTMLElement | undefined;
        const change = typeof issue.suggestion === 'string' ? changeFor(issue, issue.suggestion) : null;
        if (!block || !change) continue;
        if (!before.has(block)) before.set(block, block.outerHTML);
        const end = write(change.range, change.text);
        applied.push(proofIssueId(issue));
        if (caret && issues.length === 1) placeCaret(end);
      }
      for (const block of before.keys()) block.normalize();
      const changed = [...before].filter(([el, html]) => el.outerHTML !== html);
      host.commit(
        changed.map(([el, html]) => ({ el, before: html })),
        'Spelling and grammar',
      );
    });
  }
  return { applied, missed: asked.map(proofIssueId).filter((id) => !applied.includes(id)) };
}

/**
 * What is written where. A formula, a linked value or struck words can stand between the words: they stay in their place, and only
 * the letters that differ are replaced. Null when those stand on both sides.
 */
function changeFor(issue: ProofIssue, text: string): { range: Range; text: string } | null {
  const range = locate(issue);
  if (!range || !holdsMore(range)) return range && { range, text };
  const { length } = issue.original;
  const same = sharedEnds(issue.original, text);
  const [from, to] = [same.start, length - same.end];
  // A letter that only comes is written along with the one beside it, and belongs to no value.
  const isNew = from === to;
  for (const start of isNew ? [from - 1, from] : [from]) {
    const end = isNew ? start + 1 : to;
    const part = start >= 0 && end <= length ? locate(issue, start, end) : null;
    if (!part || holdsMore(part) || (isNew && elementOf(part.startContainer)?.closest(CHIP))) continue;
    return { range: part, text: text.slice(start, text.length - length + end) };
  }
  return null;
}

/** Whether it is more than words of the text, or of one linked value. */
function holdsMore(range: Range): boolean {
  const holders = textsIn(range).map(({ text }) => text.parentElement!.closest(APART));
  return holders.some((holder) => holder !== holders[0] || (holder && !holder.matches(CHIP)));
}

const APART = `${CHIP}, [contenteditable="false"], ${DELETION}`;

function write(range: Range, text: string): Place {
  if (suggestingAs === null) return replaceRange(range, text);
  reportSuggestionsSoon();
  return suggestWords(range, text, suggestingAs);
}

function placeCaret({ node, offset }: Place): void {
  try {
    getSelection()?.collapse(node, offset);
  } catch {
    // The words are mended all the same.
  }
}

function blockOf({ key }: ProofIssue): Element | undefined {
  return /^b\d+$/.test(key) ? blocks[Number(key.slice(1))] : undefined;
}

/** A word that has been mended may still be a part of others. */
function locate(issue: ProofIssue, from?: number, to?: number): Range | null {
  const block = blockOf(issue);
  return block?.isConnected ? rangeFor(block, String(issue.original ?? ''), issue.isPart, from, to) : null;
}

function onPressEnd(event: PointerEvent): void {
  if (event.button !== 0 || !marked.length || isOverlayElement(event.target)) return;
  // The caret settles behind the press.
  setTimeout(() => {
    const found = issueAtCaret();
    if (!found) closeIssueCard();
    else if (shownIssue !== proofIssueId(found.issue))
      openIssueCard(found.issue, found.range, () => mendFromCard(found.issue));
  });
}

function onKey({ key }: KeyboardEvent): void {
  if (!['Shift', 'Alt', 'Meta', 'Control', 'Escape'].includes(key)) closeIssueCard();
}

function declareLook(): void {
  const style = chromeStyle('lx-proof-css', 'proof-css', LOOK);
  style.setAttribute('data-lx-editor-chrome', '');
}

const wavy = (color: string) =>
  `text-decoration: underline wavy ${color}; text-decoration-skip-ink: none; text-underline-offset: 3px;`;

const LOOK = `
::highlight(${SPELLING}) { ${wavy('#d93025')} }
::highlight(${GRAMMAR}) { ${wavy('#1a73e8')} }
::highlight(${CURRENT}) { background-color: rgba(251, 188, 4, .38); }`;
