/** Takes a suggestion that stands for words already written: another version of a line, or of the line being written. */
import { hasMarks, plainOf, runsText } from '#shared/page/suggestion/lines.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import { type RewriteEdit, rewriteEdits } from '#shared/page/suggestion/rewrite-diff.ts';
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
  const lines = isAlready ? [{ ...said[0]!, kind: 'text' as const }, ...said.slice(1)] : said;
  const { block, surface } = ghost;
  let cards: HTMLElement[] = [];
  asOneStep(partner, () => {
    const selection = getSelection()!;
    const gone = document.createRange();
    gone.selectNodeContents(el);
    if (el !== block) gone.setEnd(block, 0);
    selection.removeAllRanges();
    selection.addRange(gone);
    document.execCommand('delete');
    cards = landLines(partner, lines, { block: blockAtCaret(partner, el), surface });
  });
  for (const card of cards) partner.host.openPending?.(card);
  asking.markTaken(said, ghost);
  asking.schedule({ afterTake: true });
}

export function acceptRewrite(partner: Autocomplete, ghost: GhostSuggestion): void {
  const { asking, host } = partner;
  const { block } = ghost;
  const [line] = parseSuggestion(ghost.text, false);
  const runs = line?.runs ?? [];
  finish(partner, ghost, runsText(runs).length);
  if (!runs.length || folded(block.textContent) !== folded(ghost.rewrite!.old)) {
    frameLog.debug('[doc-ac] rewrite: the line changed');
    return;
  }
  asOneStep(partner, () => {
    const selection = getSelection()!;
    const isPlain = !runs.some((run) => hasMarks(run) || run.math !== undefined);
    if (isPlain && block.querySelector(':scope > :not(br)')) {
      for (const edit of rewriteEdits(block.textContent, runsText(runs)).reverse()) retype(block, edit);
      selection.selectAllChildren(block);
      selection.collapseToEnd();
      return;
    }
    selection.selectAllChildren(block);
    if (isPlain) {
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
