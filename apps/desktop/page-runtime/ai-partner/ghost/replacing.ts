/** Takes a suggestion that stands for words already written: another version of a line, or of the line being written. */
import { hasMarks, type InlineRun, plainOf, runsText } from '#shared/page/suggestion/lines.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import { type RewriteEdit, rewriteDiff, rewriteEdits } from '#shared/page/suggestion/rewrite-diff.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import type { Autocomplete, GhostSuggestion } from '../asking/state.ts';
import { placeInline } from '../placing/place-suggestion.ts';
import { noteHintSeen } from './key-hints.ts';
import { asOneStep, blockAtCaret, landLines } from './landing.ts';
import { settleOffer } from './offers.ts';
import { insertPlain } from './plain-words.ts';
import { folded } from './restated.ts';

export function acceptReplacing(partner: Autocomplete, ghost: GhostSuggestion): void {
  const { asking } = partner;
  const { el, old } = ghost.replaces!;
  const said = parseSuggestion(ghost.text.replace(/^[^\S\n]*\n/, ''), true);
  finish(partner, ghost, plainOf(said).length);
  if (!el.isConnected || folded(el.textContent) !== folded(old)) {
    frameLog.debug('[doc-ac] replace: the line changed');
    return;
  }
  // The line keeps its place and its kind, so its words alone are new.
  const isAlready = said[0] && (said[0].kind === 'text' || said[0].kind === 'h');
  const lines = isAlready
    ? [{ ...said[0]!, kind: 'text' as const, runs: withOldQuotes(said[0]!.runs, old) }, ...said.slice(1)]
    : said;
  const { block, surface } = ghost;
  let cards: HTMLElement[] = [];
  asOneStep(partner, () => {
    const selection = getSelection()!;
    const isSaid = lines[0]?.kind === 'text' && sayAnew(el, lines[0].runs);
    const gone = document.createRange();
    gone.selectNodeContents(el);
    if (isSaid) gone.collapse();
    if (el !== block) gone.setEnd(block, 0);
    selection.removeAllRanges();
    selection.addRange(gone);
    if (!gone.collapsed) document.execCommand('delete');
    const landing = isSaid ? [{ kind: 'text' as const, runs: [] }, ...lines.slice(1)] : lines;
    cards = landLines(partner, landing, { block: blockAtCaret(partner, el), surface });
  });
  for (const card of cards) partner.host.openPending?.(card);
  asking.markTaken(said, ghost);
  asking.schedule({ afterTake: true });
}

export function acceptRewrite(partner: Autocomplete, ghost: GhostSuggestion): void {
  const { asking, host } = partner;
  const { block } = ghost;
  const [line] = parseSuggestion(ghost.text, false);
  const runs = withOldQuotes(line?.runs ?? [], ghost.rewrite!.old);
  finish(partner, ghost, runsText(runs).length);
  if (!runs.length || folded(block.textContent) !== folded(ghost.rewrite!.old)) {
    frameLog.debug('[doc-ac] rewrite: the line changed');
    return;
  }
  asOneStep(partner, () => {
    const selection = getSelection()!;
    const isSaid = sayAnew(block, runs);
    selection.selectAllChildren(block);
    if (isSaid) {
      selection.collapseToEnd();
      return;
    }
    if (isPlain(runs)) {
      document.execCommand('insertText', false, runsText(runs));
      return;
    }
    document.execCommand('delete');
    if (placeInline(selection, selection.getRangeAt(0), runs)) {
      // The browser holds an emptied line open with a break.
      const last = block.lastChild;
      if (last instanceof HTMLBRElement) last.remove();
      host.blocksInserted();
    }
  });
  asking.markTaken([line!], ghost);
  asking.schedule({ afterTake: true });
}

/** Only what reads differently is typed anew, where the line has links or marked words and the new one brings none. */
function sayAnew(line: HTMLElement, runs: readonly InlineRun[]): boolean {
  if (!isPlain(runs) || !line.querySelector(':scope > :not(br)')) return false;
  for (const edit of rewriteEdits(line.textContent, runsText(runs)).reverse()) retype(line, edit);
  return true;
}

/** Words that stay are not typed anew only because their apostrophe came in another form. */
function withOldQuotes(runs: InlineRun[], old: string): InlineRun[] {
  if (!runs.length || !isPlain(runs)) return runs;
  const words = rewriteDiff(old, runsText(runs)).map(({ text }) => text);
  return [{ text: words.join('') }];
}

function isPlain(runs: readonly InlineRun[]): boolean {
  return !runs.some((run) => hasMarks(run) || run.math !== undefined);
}

/** Links and marked words around it stay what they are. What stands for both marked and plain words is plain. */
function retype(block: HTMLElement, { start, end, text }: RewriteEdit): void {
  const texts = textsIn(block);
  const touched = texts.filter(({ at, node }) => at < end && at + node.length > start);
  const home = touched.find(({ node }) => node.parentElement === block) ?? touched[0];
  if (!home) {
    const before = texts.findLast(({ at, node }) => at + node.length <= start) ?? texts[0]!;
    getSelection()!.collapse(before.node, start - before.at);
    insertPlain(text);
    return;
  }
  // A break between words that are said anew would stand behind them.
  const anew = document.createRange();
  anew.setStartBefore(touched[0]!.node);
  anew.setEndAfter(touched.at(-1)!.node);
  for (const br of block.querySelectorAll('br')) if (anew.intersectsNode(br)) br.remove();
  for (const { at, node } of touched) {
    const from = Math.max(0, start - at);
    const length = Math.min(node.length, end - at) - from;
    node.replaceData(from, length, node === home.node ? text : '');
    // Nothing is left of a mark without words.
    let mark = node.parentElement!;
    while (mark !== block && !mark.textContent) {
      const around = mark.parentElement!;
      mark.remove();
      mark = around;
    }
  }
}

/** With the place at which each begins in the text of the block. */
function textsIn(block: HTMLElement): { node: Text; at: number }[] {
  const walker = document.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  const texts: { node: Text; at: number }[] = [];
  for (let at = 0; walker.nextNode(); ) {
    const node = walker.currentNode as Text;
    texts.push({ node, at });
    at += node.length;
  }
  return texts;
}

function finish(partner: Autocomplete, ghost: GhostSuggestion, chars: number): void {
  const { state, asking } = partner;
  asking.reportOutcome(asking.offeredKinds(ghost.text), 'accepted');
  settleOffer(partner, 'accepted', { chars });
  partner.ghost.hide();
  noteHintSeen();
  state.ignoredStreak = 0;
}
