/**
 * In a text of hundreds of paragraphs the browser lays out and paints only those near the window, and with each letter it
 * reads only them for the keyboard. That needs paragraphs that stand by themselves. Those beside a floating picture, and
 * those with numbers that are counted through the text, are always laid out.
 */
import {
  CAPTION_ATTR,
  COLUMNS_ATTR,
  DOC_TAB_ATTR,
  FOOTNOTE_ATTR,
  LINE_NUMBERS_ATTR,
} from '#shared/documents/document-markup.ts';
import { WORD_LINE } from '#shared/documents/line-spacing.ts';
import { LAYOUT_NOTES } from '#shared/page/editor-marks.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { chromeStyle, elementOf } from '../../core/frame/runtime-chrome.ts';
import {
  onAttributesChanged,
  onChildrenChanged,
  onElementsAdded,
  whenParsed,
} from '../../core/hygiene/page-watch.ts';
import { showCaret } from '../../editing/clipboard/place-pasted.ts';
import { blocksBesideFloats, FLOATS } from './flow-units.ts';
import { installHeldParagraph } from './held-paragraph.ts';
import { CUT_TEXT } from './line-cuts.ts';
import { installPlainLines } from './plain-lines.ts';

/** Looks again whether these tabs are long. */
export function easeLongTexts(tabs: readonly HTMLElement[]): void {
  for (const tab of tabs) {
    const isLongNow = isLong(tab);
    if (!isLongNow || tab.getAttribute(LONG_ATTR) === PAGES) giveWhole(tab);
    if (!isLongNow) continue;
    const { display } = getComputedStyle(tab);
    const isNew = !tab.hasAttribute(LONG_ATTR);
    const isQuick = tab.childElementCount <= TOO_MANY;
    if (isNew && isQuick && display === 'none') continue;
    chromeStyle('lx-long-text-css', 'doc-long-text-css', LOOK);
    const kind = /^(block|flow-root)$/.test(display) ? 'block' : '';
    if (isNew) noteCounted(tab);
    if (isNew && !isQuick) {
      tab.setAttribute(AWAKE_ATTR, '');
      noteStyles(tab);
      rest(tab);
    }
    if (tab.getAttribute(LONG_ATTR) !== kind) tab.setAttribute(LONG_ATTR, kind);
    if (!isNew || !isQuick) continue;
    learnHeights(tab);
    boxes.observe(tab);
  }
}

/**
 * The same for a tab in pages, which has just been laid out. There, every line has to be known before the text rests:
 * `learn` learns them as long as there is time, and answers whether it has all.
 */
export function easePages(tab: HTMLElement, learn: Learn): void {
  if (!isLong(tab) || tab.querySelector(`[${COLUMNS_ATTR}]`)) {
    giveWhole(tab);
    return;
  }
  chromeStyle('lx-long-text-css', 'doc-long-text-css', LOOK);
  learning.set(tab, learn);
  if (tab.getAttribute(LONG_ATTR) !== PAGES) {
    noteCounted(tab);
    tab.setAttribute(LONG_ATTR, PAGES);
  }
  wakeText(tab);
}

/** Has a tab in pages laid out whole, for whoever measures it. It rests again when nobody has asked for a while. */
export function wakeText(tab: Element): void {
  if (!tab.hasAttribute(LONG_ATTR)) return;
  if (tab.getAttribute(LONG_ATTR) !== PAGES) {
    giveWhole(tab);
    return;
  }
  if (!tab.hasAttribute(AWAKE_ATTR)) tab.setAttribute(AWAKE_ATTR, '');
  selected.delete(tab);
  clearTimeout(resting.get(tab));
  const asked = performance.now();
  const goOn = () => {
    // Until it rests, each letter takes several times as long: whoever writes on without a pause isn't waited for longer.
    if (performance.now() - asked < PATIENT_MS && waitForPause(resting, tab, goOn)) return;
    const until = performance.now() + SLICE_MS;
    const knowsAll = learning.get(tab)?.(() => performance.now() < until) ?? true;
    // Between two slices, a key that was pressed meanwhile has its turn.
    if (!knowsAll) resting.set(tab, setTimeout(goOn));
    else if (tab.getAttribute(LONG_ATTR) === PAGES) learnHeights(tab);
  };
  resting.set(tab, setTimeout(goOn, QUIET_MS));
}

/** Something has changed at these nodes. While a paragraph rests, its height doesn't tell. */
export function keepChangedAwake(tab: Element, nodes: Iterable<Node>): void {
  if (tab.getAttribute(LONG_ATTR) !== PAGES) return;
  for (const node of nodes) {
    const block = blockIn(tab, node);
    if (block?.matches(RESTING)) keepAwake(block);
  }
}

/**
 * Texts that were cut between their lines until now have another height, which is learnt before they rest. That has the tab
 * laid out again, so it waits until the person does.
 */
export function restAfterCuts(texts: readonly Element[]): void {
  for (const text of texts) {
    if (text.hasAttribute(AWAKE_ATTR)) continue;
    keepAwake(text);
    uncut.add(text);
  }
  // A few cost nothing as they are.
  if (uncut.size < MANY_UNCUT) return;
  clearTimeout(uncutting);
  const turn = setTimeout(() => {
    afterPictures(() => {
      // Meanwhile others were given back whole: their heights aren't known yet.
      if (uncutting !== turn) return;
      const tabs = new Set<Element>();
      for (const text of uncut) {
        text.removeAttribute(AWAKE_ATTR);
        const tab = text.parentElement;
        if (!tab) continue;
        tabs.add(tab);
        unsettled.set(tab, (unsettled.get(tab) ?? 0) + 1);
      }
      uncut.clear();
      for (const tab of tabs) if (unsettled.get(tab)! > tab.childElementCount / 4) settle(tab);
    });
  }, QUIET_MS);
  uncutting = turn;
}

/** A paragraph that is written in doesn't rest: nor do those that Enter makes of it. */
export function keepAwake(block: Element): void {
  if (block.parentElement?.getAttribute(LONG_ATTR) === PAGES) block.setAttribute(AWAKE_ATTR, '');
}

/** Keys that take the caret far away need to know the lines around it and at both ends of the text. */
export function installLongTexts(): void {
  // Told of them only when they are needed, the browser would style the whole text once more.
  chromeStyle('lx-long-text-css', 'doc-long-text-css', LOOK);
  const onKey = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
    const isFar =
      /^Page/.test(key) || ((ctrlKey || metaKey || altKey) && /^(End|Home|Arrow(Up|Down))$/.test(key));
    const tabs = isFar ? [...document.querySelectorAll(`[${LONG_ATTR}]:not([${AWAKE_ATTR}])`)] : [];
    if (!tabs.length) return;
    const woken = tabs.map((tab) => ({ tab, blocks: wakeWayOut(tab) }));
    setTimeout(() => {
      requestAnimationFrame(() => requestAnimationFrame(showCaret));
      afterPictures(() => {
        for (const { tab, blocks } of woken) {
          // Of a long selection, they stay awake: see `rest`.
          if (!isMuchSelected(tab)) for (const block of blocks) block.removeAttribute(AWAKE_ATTR);
        }
      });
    });
  };
  document.addEventListener('keydown', onKey, true);
  whenParsed(prepareLongTexts);
  addEventListener('beforeinput', keepWrittenAwake, true);
  onElementsAdded(giveWholeAround);
  whenParsed(() => onChildrenChanged(onBlocks));
  const onFlow = (records: readonly MutationRecord[]) => {
    for (const { target } of records) giveWholeAround(target as Element);
  };
  whenParsed(() => onAttributesChanged(['data-lx-flow'], onFlow));
  whenParsed(() => onAttributesChanged(['style'], onStyles));
  installPlainLines(`[${LONG_ATTR}]`);
  installHeldParagraph(
    `[${LONG_ATTR}]:not([${AWAKE_ATTR}]) > p:not(${OTHERWISE}, ${CUT_TEXT}, [${BESIDE_ATTR}])`,
  );
}

/**
 * Before the first layout of a book: told only afterwards that its paragraphs count by themselves, the browser would need as
 * long once more.
 */
function prepareLongTexts(): void {
  if (!__EDITOR_MODE_DETECT__) return;
  for (const tab of document.querySelectorAll(`[${DOC_TAB_ATTR}]`)) {
    if (!isLong(tab) || tab.querySelector(`[${COLUMNS_ATTR}]`)) continue;
    chromeStyle('lx-long-text-css', 'doc-long-text-css', LOOK);
    noteCounted(tab);
    tab.setAttribute(AWAKE_ATTR, '');
  }
}

/**
 * Notes on the paragraphs around these what is counted through the text. Asked by a selector whether they hold such things,
 * the browser would look into every paragraph again that is formatted.
 */
function noteCounted(el: Element): void {
  for (const mark of el.matches(COUNTED) ? [el] : el.querySelectorAll(COUNTED)) {
    const block = mark.closest(`[${DOC_TAB_ATTR}] > p`);
    if (block && !block.hasAttribute(COUNTED_ATTR)) block.setAttribute(COUNTED_ATTR, '');
  }
}

/** Most styles of a paragraph only set its words otherwise, as justified ones. These rest as others do. */
function noteStyles(tab: Element): void {
  const known = new Map<string, boolean>();
  for (const block of tab.children as HTMLCollectionOf<HTMLElement>) {
    if (!block.matches(`p${OTHERWISE}`)) continue;
    const said = block.getAttribute('style')!;
    if (!known.has(said)) known.set(said, staysInside(block.style));
    if (known.get(said)) block.setAttribute(STYLED_ATTR, '');
  }
}

function staysInside(style: CSSStyleDeclaration): boolean {
  const { lineHeight, textIndent } = style;
  // A Word file may say in points how far apart lines stand, which can be less than their letters are high.
  const isDense = lineHeight !== '' && lineHeight !== 'normal' && !(Number(lineHeight) >= WORD_LINE);
  return !isDense && [...style].every((name) => OF_WORDS.test(name)) && !textIndent.includes('-');
}

/** With another style, a paragraph has another height, which is learnt first. */
function onStyles(records: readonly MutationRecord[]): void {
  for (const { target } of records) {
    const block = target as Element;
    if (block.hasAttribute(STYLED_ATTR)) block.removeAttribute(STYLED_ATTR);
    const tab = block.matches('p') ? block.parentElement : null;
    // In pages, they are laid out anew, and all heights learnt.
    if (tab?.hasAttribute(LONG_ATTR) && tab.getAttribute(LONG_ATTR) !== PAGES) restyled.add(tab);
  }
  if (!restyled.size) return;
  clearTimeout(restyling);
  restyling = setTimeout(() => {
    for (const tab of restyled) noteStyles(tab);
    restyled.clear();
  }, QUIET_MS);
}

/** Notes also which paragraphs stand beside a floating picture: those are always laid out with it. */
function isLong(tab: Element): boolean {
  if (tab.childElementCount <= MANY || tab.closest(NUMBERED)) return false;
  const beside = noteBeside(tab);
  return tab.childElementCount - beside > MANY;
}

/** Answers how many there are. */
function noteBeside(tab: Element): number {
  const beside = blocksBesideFloats(tab);
  if (beside.size || floated.has(tab)) {
    for (const old of tab.querySelectorAll(`:scope > [${BESIDE_ATTR}]`))
      if (!beside.has(old)) old.removeAttribute(BESIDE_ATTR);
    for (const block of beside) if (!block.hasAttribute(BESIDE_ATTR)) block.setAttribute(BESIDE_ATTR, '');
  }
  if (beside.size) floated.add(tab);
  else floated.delete(tab);
  return beside.size;
}

/** Where paragraphs come and go, others may come beside a picture. */
function onBlocks(records: readonly MutationRecord[]): void {
  for (const { target } of records) if (floated.has(target as Element)) shifted.add(target as Element);
  if (!shifted.size) return;
  clearTimeout(shifting);
  shifting = setTimeout(() => {
    for (const tab of shifted) if (tab.hasAttribute(LONG_ATTR)) noteBeside(tab);
    shifted.clear();
  }, QUIET_MS);
}

function giveWhole(tab: Element): void {
  clearTimeout(resting.get(tab));
  resting.delete(tab);
  selected.delete(tab);
  for (const name of [LONG_ATTR, AWAKE_ATTR]) tab.removeAttribute(name);
}

/**
 * What has just come into a text may be such that paragraphs no longer stand by themselves, or so much that they can rest
 * again.
 */
function giveWholeAround(el: Element): void {
  const tab = el.parentElement?.closest(`[${LONG_ATTR}]`);
  if (!tab) return;
  if (el.matches(TOLD) || el.querySelector(TOLD)) {
    if (el.matches(FLOATS) || el.querySelector(FLOATS)) noteBeside(tab);
    noteCounted(el);
  }
  if (el.parentElement === tab && el.previousElementSibling?.hasAttribute(BESIDE_ATTR))
    el.setAttribute(BESIDE_ATTR, '');
  if (!emptied.has(tab) || tab.childElementCount <= MANY) return;
  emptied.delete(tab);
  if (tab.getAttribute(LONG_ATTR) === PAGES) wakeText(tab);
  else if (tab.hasAttribute(LONG_ATTR)) learnHeights(tab);
}

/** What is joined to a paragraph stands beside it. */
function keepWrittenAwake(): void {
  writtenAt = performance.now();
  const selection = getSelection();
  wakeEmptyLine(selection?.anchorNode);
  for (const node of [selection?.anchorNode, selection?.focusNode]) {
    const tab = elementOf(node)?.closest(`[${LONG_ATTR}="${PAGES}"]`);
    const block = node && tab && blockIn(tab, node);
    if (!block || block.hasAttribute(AWAKE_ATTR)) continue;
    const kept = tab.querySelectorAll(`:scope > [${AWAKE_ATTR}]`);
    if (kept.length > MANY) for (const old of kept) old.removeAttribute(AWAKE_ATTR);
    for (const each of [block.previousElementSibling, block, block.nextElementSibling])
      if (each) keepAwake(each);
  }
}

/** In an empty line that rests outside the window, the browser would leave the caret before the first letter. */
function wakeEmptyLine(line: Node | null | undefined): void {
  if (!(line instanceof Element)) return;
  const tab = line.closest(`[${LONG_ATTR}]:not([${LONG_ATTR}="${PAGES}"])`);
  const block = tab && blockIn(tab, line);
  if (!block?.matches(RESTING)) return;
  block.setAttribute(AWAKE_ATTR, '');
  afterPictures(() => block.removeAttribute(AWAKE_ATTR));
}

/** A window's worth of paragraphs on each side of the caret, and those at both ends of the text. Answers which it has woken. */
function wakeWayOut(tab: Element): Element[] {
  const { children } = tab;
  const blocks = [...children].slice(0, AT_ENDS).concat([...children].slice(-AT_ENDS));
  const focus = getSelection()?.focusNode;
  const here = focus && tab.contains(focus) ? blockIn(tab, focus) : null;
  let [above, below] = [here, here];
  for (let count = 0; count < IN_WINDOW; count++) {
    above = above?.previousElementSibling ?? null;
    below = below?.nextElementSibling ?? null;
    for (const block of [above, below]) if (block) blocks.push(block);
  }
  if (here) blocks.push(here);
  const resting = blocks.filter((block) => block.matches(RESTING));
  for (const block of resting) block.setAttribute(AWAKE_ATTR, '');
  return resting;
}

/** The child of the tab that holds a node; null for the tab itself. */
function blockIn(tab: Element, node: Node): Element | null {
  let block = elementOf(node);
  while (block && block.parentElement !== tab) block = block.parentElement;
  return block;
}

/** Laid out whole for a few pictures, every paragraph keeps its true height, and nothing moves as one scrolls. */
function learnHeights(tab: Element): void {
  tab.setAttribute(AWAKE_ATTR, '');
  noteStyles(tab);
  const turn = resting.get(tab);
  afterPictures(() => {
    if (resting.get(tab) !== turn) return;
    // One without a line would hold the spaces above and below it apart.
    const flat = [...(tab.children as HTMLCollectionOf<HTMLElement>)].filter((el) => !el.offsetHeight);
    for (const el of flat) el.setAttribute(AWAKE_ATTR, '');
    rest(tab);
    settle(tab);
  });
}

/**
 * A paragraph that goes to rest keeps its lines, but the browser notes that they are to be laid out again, and goes into each
 * of them with every change of the text. Asked once where their words are, it has done so.
 */
function settle(tab: Element): void {
  clearTimeout(settling.get(tab));
  unsettled.delete(tab);
  let at = 0;
  const goOn = () => {
    const blocks = tab.children;
    if (at >= blocks.length || tab.hasAttribute(AWAKE_ATTR)) return;
    if (waitForPause(settling, tab, goOn)) return;
    // Places among the paragraphs would be counted from the first one.
    words.setStart(blocks[at]!, 0);
    at = Math.min(at + AT_ONCE, blocks.length);
    words.setEnd(blocks[at - 1]!, blocks[at - 1]!.childNodes.length);
    words.getBoundingClientRect();
    // It would be kept up to date with every edit.
    words.selectNode(document.documentElement);
    words.collapse();
    settling.set(tab, setTimeout(goOn));
  };
  settling.set(tab, setTimeout(goOn));
}

/**
 * Selected text never rests, and to find out, the browser goes through the whole selection for each paragraph: a book that is
 * selected from end to end stays awake until it no longer is.
 */
function rest(tab: Element): void {
  // What comes back into a text that was emptied would take the browser ten times as long if it rested at once.
  if (tab.childElementCount <= MANY) {
    emptied.add(tab);
    return;
  }
  if (!isMuchSelected(tab)) {
    selected.delete(tab);
    tab.removeAttribute(AWAKE_ATTR);
    return;
  }
  if (!selected.size) document.addEventListener('selectionchange', restUnselected);
  selected.add(tab);
}

function restUnselected(): void {
  for (const tab of selected) rest(tab);
  if (!selected.size) document.removeEventListener('selectionchange', restUnselected);
}

function isMuchSelected(tab: Element): boolean {
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed || !selection.containsNode(tab, true)) return false;
  const { startContainer, endContainer } = selection.getRangeAt(0);
  const last = blockIn(tab, endContainer);
  let block = blockIn(tab, startContainer);
  for (let count = 0; block && count < MUCH; count++) {
    if (block === last) return false;
    block = block.nextElementSibling;
  }
  return true;
}

/** Whoever is in the middle of a word has all of the browser's time: the rest goes on behind it. False when nobody is. */
function waitForPause(waiting: typeof resting, tab: Element, goOn: () => void): boolean {
  const wait = writtenAt + BETWEEN_WORDS_MS - performance.now();
  if (wait > 0) waiting.set(tab, setTimeout(goOn, wait));
  return wait > 0;
}

/** In another width, its lines break elsewhere. */
const boxes = new ResizeObserver((entries) => {
  for (const { target, contentRect } of entries) {
    const { width } = contentRect;
    const isOther = widths.has(target) && widths.get(target) !== width;
    widths.set(target, width);
    const kind = target.getAttribute(LONG_ATTR);
    if (isOther && kind !== null && kind !== PAGES) requestAnimationFrame(() => learnHeights(target));
  }
});
const widths = new WeakMap<Element, number>();

/** The browser notes heights as it draws. */
function afterPictures(run: () => void): void {
  let pictures = 3;
  const wait = () => {
    if (pictures--) requestAnimationFrame(wait);
    else run();
  };
  wait();
}

/** Answers whether all is learnt. */
type Learn = (hasTime: () => boolean) => boolean;

const learning = new WeakMap<Element, Learn>();
const uncut = new Set<Element>();
const restyled = new Set<Element>();
let restyling: ReturnType<typeof setTimeout> | undefined;
/** Texts with floating pictures, and those of them in which paragraphs have come or gone. */
const floated = new WeakSet<Element>();
const shifted = new Set<Element>();
let shifting: ReturnType<typeof setTimeout> | undefined;
/** Texts that stay awake until they are long again. */
const emptied = new WeakSet<Element>();
/** Texts that are to rest once they are no longer selected. */
const selected = new Set<Element>();
const MUCH = 100;
const IN_WINDOW = 60;
const AT_ENDS = 5;
const MANY_UNCUT = 50;
let uncutting: ReturnType<typeof setTimeout> | undefined;
const resting = new WeakMap<Element, ReturnType<typeof setTimeout>>();
const settling = new WeakMap<Element, ReturnType<typeof setTimeout>>();
/** How many paragraphs of a tab have gone to rest by themselves since. A few cost next to nothing. */
const unsettled = new WeakMap<Element, number>();
const words = new Range();
let writtenAt = Number.NEGATIVE_INFINITY;
const BETWEEN_WORDS_MS = 300;
const PATIENT_MS = 3000;
/** For fewer, the browser takes longer to go through the text and draw it than to lay them out. */
const AT_ONCE = 400;
const QUIET_MS = 1000;
const SLICE_MS = 8;

const MANY = 300;
/** So many take too long to be laid out whole when a page opens: their heights are guessed until they are seen. */
const TOO_MANY = 1500;
const LONG_ATTR = 'data-lxp-long';
/** What it says of a tab in pages. */
const PAGES = 'pages';
/** On a long text, or a paragraph of one, that is laid out whole for now. */
const AWAKE_ATTR = LAYOUT_NOTES.awake;
/** These are counted through the text, which what rests is not. */
const COUNTED = `[${FOOTNOTE_ATTR}], [${CAPTION_ATTR}]`;
/** On a paragraph that holds one. */
const COUNTED_ATTR = LAYOUT_NOTES.counted;
const TOLD = `${FLOATS}, ${COUNTED}`;
/** On a paragraph whose own style hangs nothing out of it. */
const STYLED_ATTR = LAYOUT_NOTES.styled;
/** On one that may stand beside a floating picture. */
const BESIDE_ATTR = LAYOUT_NOTES.beside;
const OTHERWISE = `[style]:not([${STYLED_ATTR}])`;
const OF_WORDS =
  /^(?:text-(?:align|indent|decoration|transform)|font|color$|line-height$|letter-spacing$|word-spacing$|margin|padding|border|background)/;
const RESTING = `p:not(${OTHERWISE}, [${AWAKE_ATTR}], ${CUT_TEXT}, [${COUNTED_ATTR}], [${BESIDE_ATTR}])`;
const NUMBERED = `[${LINE_NUMBERS_ATTR}]`;

/**
 * What hangs out of its paragraph would be cut off. A tab whose margins may reach out of it is laid out paragraph by
 * paragraph with every letter, so it keeps them in. What rests counts by itself; if the others didn't, each one that goes to
 * rest would have the browser count through the whole document, and so would each one that gets a style of its own.
 */
const LOOK = `
[${LONG_ATTR}="block"] { display: flow-root; }
:is([${LONG_ATTR}], [${DOC_TAB_ATTR}][${AWAKE_ATTR}]) > p:not([style*="counter-"], [${COUNTED_ATTR}]) { contain: style; contain-intrinsic-height: auto 3lh; }
[${LONG_ATTR}]:not([${AWAKE_ATTR}]) > ${RESTING} { content-visibility: auto; }
@media print { [${LONG_ATTR}] > p { content-visibility: visible !important; } }`;
