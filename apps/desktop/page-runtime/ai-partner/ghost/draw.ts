/**
 * Draws the suggestion over the page: its first line goes on at the caret and wraps where the block does, every other one
 * looks like the block that will land. The page below makes room for it.
 */
import { hasMarks, lineText, type SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { rewriteDiff } from '#shared/page/suggestion/rewrite-diff.ts';
import { __IS_TOUCH } from '../../core/frame/frame-state.ts';
import { chromeElement, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { h } from '../../core/tool-kit/tool-elements.ts';
import type { Autocomplete, GhostSuggestion } from '../asking/state.ts';
import { formulaNode, runsInto, tableNode } from '../placing/line-nodes.ts';
import { splitAtCaret } from '../reading/caret-text.ts';
import { paperFor } from '../reading/paper.ts';
import { previewCards } from './cards.ts';
import { acceptButton, isKeyKnown, keyHint } from './key-hints.ts';
import { caretBox, caretIn, type LinePlace, linePlace } from './line-place.ts';
import { type GhostLook, ghostLook, pixels } from './look.ts';
import { drawReplaced } from './replaced-line.ts';
import { canMakeRoom, ownBelow } from './room.ts';
import { linesOf } from './shown-lines.ts';
import { drawSlideBlocks, removeSlideBlocks } from './slide-blocks.ts';
import { fontOf, landFor, landingTag, spaceAsBlocks } from './spacing.ts';

/** Draws it with the next picture, however often that is asked before. */
export function redrawSoon(partner: Autocomplete): void {
  frame ||= requestAnimationFrame(() => drawGhost(partner));
}

/**
 * The same after a letter of it was typed, ten times a second at most: until then the letter lies on its own in the suggestion, where
 * nobody sees that there are two.
 */
export function redrawTyped(partner: Autocomplete): void {
  const isPlain = shape?.plainFor === partner.state.ghost && !drawn?.matches('.ac-over, :has(.ac-covers)');
  const isAlike = isPlain && keepsPlace;
  const wait = isAlike ? drawnAt + TYPED_MS - performance.now() : 0;
  if (wait <= 0) redrawSoon(partner);
  else if (!frame) typed ||= setTimeout(() => redrawSoon(partner), wait);
}

const TYPED_MS = 100;
/** What stands in the caret's line stays there as the line grows, which it doesn't in a centred one. */
let keepsPlace = false;
let typed: ReturnType<typeof setTimeout> | undefined;
let drawnAt = Number.NEGATIVE_INFINITY;

function stopWaiting(): void {
  clearTimeout(typed);
  typed = undefined;
  cancelAnimationFrame(frame);
  frame = 0;
}

export function drawGhost(partner: Autocomplete): void {
  stopWaiting();
  drawnAt = performance.now();
  const { ghost } = partner.state;
  if (!ghost) return;
  // On a slide that was turned away from, the caret stays.
  const isShown = ghost.block.checkVisibility();
  const caret = isShown ? caretIn(ghost.block) : null;
  if (!caret) {
    if (!isShown) partner.ghost.hide();
    return;
  }
  drawReplaced(ghost);
  const lines = linesOf(ghost);
  const at = caretBox(caret, ghost.block);
  // Everything is read before anything is written: the page is laid out once.
  const top = at.top + scrollY;
  const place = linePlace(ghost.block, at);
  keepsPlace = ['start', 'justify', place.rtl ? 'right' : 'left'].includes(place.style.textAlign);
  const el = surface(place);
  const isNew = !el.isConnected;
  const shape = goesOnPlainly(el, lines, ghost) ?? build(partner, el, lines, place);
  const { anchor, further, last, hint } = shape;
  if (anchor) {
    const indent = place.rtl ? place.right - at.right : at.left - place.left;
    anchor.parentElement!.closest<HTMLElement>('.ac-l')!.style.textIndent =
      `${Math.max(0, indent) / place.scale}px`;
  }
  if (shape.isShorter && Math.abs(top - shape.top) < 0.5) return;
  shape.top = top;
  if (isNew) {
    document.body.append(el);
    followPage(partner, partner.host.editingHost() ?? ghost.block);
  }

  const align = () => {
    if (anchor) {
      const now = caretIn(ghost.block) ? caretBox(caret, ghost.block) : at;
      const drawn = anchor.getBoundingClientRect();
      const across = place.rtl ? now.right - drawn.right : now.left - drawn.left;
      move(el, across, now.top + now.height / 2 - (drawn.top + drawn.height / 2));
    } else {
      const { left, top } = el.getBoundingClientRect();
      const given = pixels(place.style.paddingBottom) - ownBelow(ghost.block, 'padding-bottom');
      move(el, place.left - left, (ghost.rewrite ? place.rect.bottom - given : place.top) - top);
    }
  };
  align();
  const { bottom } = el.getBoundingClientRect();
  const outside = further && !ghost.rewrite;
  // Half a pixel is no line.
  const below = outside ? gapBelow(ghost.block, last) : ownBelow(ghost.block, 'padding-bottom');
  const needed = bottom - 0.5 + (canMakeRoom(ghost.block, bottom + below) ? below * place.scale : 0);
  partner.ghost.makeRoom(ghost.block, needed, outside);
  const isOver = !canMakeRoom(ghost.block, bottom);
  el.classList.toggle('ac-over', isOver);
  // The line itself has moved, as what is centred in its box does.
  if (isOver || ghost.surface === 'deck') align();
  if (hint) keepInWindow(hint);
}

/** What was drawn last. */
interface Shape {
  /** Stands where the caret does; null when nothing goes on in its line. */
  anchor: HTMLElement | null;
  words: HTMLElement | null;
  /** Blocks follow, with this margin below the last. */
  further: boolean;
  last: number;
  hint: HTMLElement | null;
  /** Nothing but its beginning has gone since, so that its lines end where they did. */
  isShorter: boolean;
  /** How far down the page the caret's line was. */
  top: number;
}

/** While words are typed along with, only the words change. */
function goesOnPlainly(
  el: HTMLElement,
  lines: readonly SuggestionLine[],
  ghost: GhostSuggestion,
): Shape | null {
  const isPlain =
    lines.length === 1 &&
    lines[0]!.kind === 'text' &&
    !ghost.rewrite &&
    !lines[0]!.runs.some((run) => hasMarks(run) || run.math !== undefined);
  const isSame = isPlain && shape?.plainFor === ghost && el.contains(shape.words);
  if (isSame) {
    const text = lineText(lines[0]!);
    shape!.isShorter = shape!.words!.textContent.endsWith(text);
    // A text that changes costs the page less than one that is exchanged.
    const [only, other] = shape!.words!.childNodes;
    if (only instanceof Text && !other) only.data = text;
    else shape!.words!.textContent = text;
    return shape;
  }
  nextPlainFor = isPlain ? ghost : null;
  return null;
}

let shape: (Shape & { plainFor: GhostSuggestion | null }) | null = null;
let nextPlainFor: GhostSuggestion | null = null;

function build(
  partner: Autocomplete,
  el: HTMLElement,
  lines: readonly SuggestionLine[],
  place: LinePlace,
): Shape {
  const ghost = partner.state.ghost!;
  el.replaceChildren();
  const goesOn = lines[0]?.kind === 'text' && !ghost.rewrite;
  const anchor = goesOn ? h('span', 'ac-at', '\u200B') : null;
  const words = goesOn ? runsInto(h('span', 'ac-words'), lines[0]!.runs, false, true) : null;
  if (anchor && words) {
    // What stands behind the caret, a bracket or a full stop, would show through.
    if (lines[0]!.runs.length && splitAtCaret(ghost.block, caretIn(ghost.block)!).after.trim())
      words.classList.add('ac-covers');
    const caretLine = h('div', 'ac-l');
    caretLine.append(anchor, words);
    el.append(caretLine);
  }
  const others = goesOn ? lines.slice(1) : lines;
  const onSlide = ghost.surface === 'deck' ? others.filter(({ kind }) => kind === 'special') : [];
  const blocks = onSlide.length ? others.filter((line) => !onSlide.includes(line)) : others;
  if (onSlide.length) drawSlideBlocks(ghost, onSlide);
  else removeSlideBlocks();
  const last = appendBlocks(partner, el, place, blocks, ghost, goesOn);
  const hint = onSlide.length ? null : hintFor(ghost, lines);
  if (hint) appendHint(el, hint, lines.at(-1)!);
  shape = {
    anchor,
    words,
    further: blocks.length > 0,
    last,
    hint,
    isShorter: false,
    top: Number.NaN,
    plainFor: nextPlainFor,
  };
  return shape;
}

export function removeDrawn(): void {
  around.disconnect();
  removeSlideBlocks();
  stopWaiting();
  drawn?.remove();
  drawn = null;
}

let frame = 0;
/** What changes above the line moves it. */
let around = new ResizeObserver(() => {});

function followPage(partner: Autocomplete, host: Element): void {
  around.disconnect();
  let isKnown = false;
  around = new ResizeObserver(() => {
    if (isKnown) redrawSoon(partner);
    isKnown = true;
  });
  around.observe(host);
}
let drawn: HTMLElement | null = null;

/** Nothing of its look is asked for or written again while the person types along. */
function surface({ block, left, right, rtl, scale, style }: LinePlace): HTMLElement {
  if (!drawn?.isConnected) {
    drawn = chromeElement('div', 'ac-ghost');
    drawn.className = 'ac-ghost';
    drawn.style.left = drawn.style.top = '0px';
    look = null;
  }
  const size = `${(right - left) / scale}|${scale}`;
  if (look?.block !== block || look.size !== size) {
    look = { block, size };
    const ink = style.color;
    const css = `${fontOf(block)} --ac-ink: ${ink}; --ac-paper: ${paperFor(block, ink)}; width: ${(right - left) / scale}px;`;
    const { left: x, top: y } = drawn.style;
    drawn.dir = rtl ? 'rtl' : 'ltr';
    drawn.style.cssText = `${css} left: ${x}; top: ${y};${scale === 1 ? '' : ` transform: scale(${scale});`}`;
  }
  return drawn;
}

let look: { block: Element; size: string } | null = null;

function move(el: HTMLElement, x: number, y: number): void {
  if (Math.abs(x) > 0.1) el.style.left = `${pixels(el.style.left) + x}px`;
  if (Math.abs(y) > 0.1) el.style.top = `${pixels(el.style.top) + y}px`;
}

/** Answers the margin below the last one. */
function appendBlocks(
  partner: Autocomplete,
  el: HTMLElement,
  place: LinePlace,
  lines: readonly SuggestionLine[],
  ghost: GhostSuggestion,
  goesOn: boolean,
): number {
  if (!lines.length) return 0;
  if (ghost.rewrite) {
    const line = h('div', 'ac-l');
    for (const { text, kept } of rewriteDiff(ghost.rewrite.old, lineText(lines[0]!)))
      line.append(kept ? text : h('span', 'ac-new', text));
    el.append(line);
    return 0;
  }
  const look = ghostLook(place.block, place.left);
  const marks = markers(lines, place.block);
  const elements = lines.map((line, at) => lineElement(line, look, marks[at]!));
  const shown = lines.flatMap((line, at) => (elements[at] ? [{ line, el: elements[at] }] : []));
  el.append(...shown.map((each) => each.el));
  for (const { line, el: block } of shown) {
    if (/^(?:text|ul|ol|quote|callout)$/.test(line.kind))
      block.style.cssText = landFor(partner.state, place, landingTag(line, place.block)).font ?? '';
  }
  const space = spaceAsBlocks(
    partner.state,
    place,
    shown.map((each) => each.el),
    shown.map(({ line }) => line),
  );
  let indent = look.listIndent / place.scale;
  for (const { line, el: item } of shown) {
    const mark = item.querySelector<HTMLElement>(':scope > .ac-mark');
    if (!mark) continue;
    if (line.sub) item.style.paddingInlineStart = `${indent + SUB_INDENT}px`;
    else indent = pixels(item.style.paddingInlineStart);
    mark.style.insetInlineStart = `calc(${item.style.paddingInlineStart || '0px'} - 4em)`;
  }
  const [first] = shown;
  // A line that goes on ends with its own block; an empty one gives its place to what lands.
  if (first && goesOn) {
    const inside = ownBelow(place.block, 'padding-bottom') + pixels(place.style.borderBottomWidth);
    const below = Math.max(ownBelow(place.block, 'margin-bottom'), space.first);
    first.el.style.marginTop = `${inside + below}px`;
  }
  const offered = shown.filter(({ line }) => line.kind === 'special');
  if (offered.length) {
    const cards = offered.map((each) => each.el);
    previewCards(
      cards,
      offered.map(({ line }) => line),
      () => redrawSoon(partner),
    );
    partner.host.pendingChanged?.();
  }
  return space.last;
}

const SUB_INDENT = 28;

function lineElement(line: SuggestionLine, look: GhostLook, mark: string): HTMLElement | null {
  const { kind, runs } = line;
  if (kind === 'text' && !runs.length) return null;
  const el = h('div', 'ac-l');
  switch (kind) {
    case 'table':
      el.append(tableNode(document, line, true));
      return el;
    case 'math':
      el.append(formulaNode(document, line.tex ?? '', true, true));
      return el;
    case 'special':
      el.classList.add('ac-special');
      el.append(h('span', 'ac-kind', look.specialLabel(line)));
      return runsInto(el, runs, false, true);
    case 'h': {
      const level = Math.min(6, Math.max(1, line.level ?? 2));
      const { fontSize, fontWeight, lineHeight } = look.heading(level) ?? {
        fontSize: `${HEADING_EM[level - 1]}em`,
        fontWeight: '700',
        lineHeight: '1.3',
      };
      Object.assign(el.style, { fontSize, fontWeight, lineHeight });
      return runsInto(el, runs, false, true);
    }
    case 'quote':
    case 'callout':
      el.classList.add(`ac-${kind}`);
      break;
  }
  if (mark) el.append(h('span', 'ac-mark', mark));
  return runsInto(el, runs, false, true);
}

const HEADING_EM = [2, 1.5, 1.25, 1.1, 1, 0.9];

/** Numbers go on from those of the caret's own list. */
function markers(lines: readonly SuggestionLine[], block: Element): string[] {
  const list = block.localName === 'li' ? block.closest('ol') : null;
  let number = list ? (Number(list.getAttribute('start')) || 1) + [...list.children].indexOf(block) : 0;
  const isChecklist = block.matches('[data-lx-list="check"] > li');
  let letter = 0;
  return lines.map(({ kind, n, sub }) => {
    if (sub) return `${String.fromCharCode((sub === 'A' ? 65 : 97) + (letter++ % 26))}.`;
    letter = 0;
    if (kind === 'ul') return isChecklist ? '☐' : '•';
    number = kind === 'ol' ? (list ? number + 1 : (n ?? number + 1)) : 0;
    return kind === 'ol' ? `${number}.` : '';
  });
}

/** A word that the page completes says nothing to somebody who knows the key. */
function hintFor({ source }: GhostSuggestion, lines: readonly SuggestionLine[]): HTMLElement | null {
  if (__IS_TOUCH) {
    const hint = h('span', 'ac-hint');
    hint.append(acceptButton(ACCEPT));
    return hint;
  }
  if (source === 'local') return isKeyKnown() ? null : keyHint('ac-hint', SHORT);
  return keyHint('ac-hint', isKeyKnown() ? SHORT : LONG, true, lines.length > 1 ? ACCEPT : undefined);
}

const ACCEPT = 'toolDialogs.autocomplete.accept';
const SHORT = 'toolDialogs.autocomplete.tabAlone';
const LONG = 'toolDialogs.autocomplete.tabToAccept';

/** Behind the last words; below what is no text. */
function appendHint(el: HTMLElement, hint: HTMLElement, last: SuggestionLine): void {
  const ends = el.lastElementChild;
  if (!ends) return;
  const pill = h('span', 'ac-pill');
  pill.append(...hint.childNodes);
  hint.append(pill);
  // The words are announced as they come; what can be pressed is found beside them.
  for (const line of el.children) if (line !== ends) line.setAttribute('aria-hidden', 'true');
  if (!/^(?:table|math|special)$/.test(last.kind)) {
    const words = h('span');
    words.setAttribute('aria-hidden', 'true');
    words.append(...ends.childNodes);
    ends.append(words, hint);
    return;
  }
  ends.setAttribute('aria-hidden', 'true');
  const after = h('div', 'ac-l ac-after');
  after.append(hint);
  el.append(after);
}

function keepInWindow(hint: HTMLElement): void {
  const rects = [...hint.children].map((part) => part.getBoundingClientRect());
  const isOut = rects.some(({ left, right }) => left < 4 || right > document.documentElement.clientWidth - 4);
  if (isOut) hint.classList.add('ac-under');
}

/** The margin between the last block and whatever follows the line: of two that meet, the larger one holds. */
function gapBelow(block: HTMLElement, last: number): number {
  let gap = last;
  let at: Element = block;
  while (!authoredAfter(at) && at.parentElement && !at.parentElement.matches(HOLDS_ALL)) {
    at = at.parentElement;
    gap = Math.max(gap, pixels(getComputedStyle(at).marginBottom));
  }
  const next = authoredAfter(at);
  return next ? Math.max(gap, pixels(getComputedStyle(next).marginTop)) : gap;
}

const HOLDS_ALL = 'body, td, th, [data-lx-doc-tab], [data-lumivex-box], [contenteditable]';

function authoredAfter(el: Element): Element | null {
  let next = el.nextElementSibling;
  while (next && isOverlayElement(next)) next = next.nextElementSibling;
  return next;
}
