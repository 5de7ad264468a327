/**
 * Cuts a text between two of its lines, for the eye only. An empty float before its words, drawn by a style, takes the room
 * from the cut down to the next page, and the text is laid out by itself: a float in the flow of the whole tab would have
 * the browser look at every later block again at each key.
 */
import { LAYOUT_NOTES } from '#shared/page/editor-marks.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';

/** How far down in the text it is cut, and where it goes on. */
export interface LineCut {
  from: number;
  to: number;
}

/** Shows these cuts in a tab, and no others. Answers the texts that are whole again. */
export function showCuts(tab: Element, cuts: ReadonlyMap<Element, LineCut>): Element[] {
  const whole = [...tab.querySelectorAll(CUT_TEXT)].filter((old) => !cuts.has(old));
  for (const old of whole) old.removeAttribute(CUT_ATTR);
  if (cuts.size) chromeStyle('lx-line-cuts-css', 'doc-line-cuts-css', LOOK);
  const shown: string[] = [];
  for (const [text, { from, to }] of cuts) {
    const cut = `${from.toFixed(2)} ${to.toFixed(2)}`;
    shown.push(cut);
    if (text.getAttribute(CUT_ATTR) !== cut) text.setAttribute(CUT_ATTR, cut);
  }
  addRules(shown);
  return whole;
}

/** Gives these texts back as they were. Answers whether any was cut. */
export function hideCuts(texts: Iterable<Element>): boolean {
  let wereCut = false;
  for (const text of texts) {
    wereCut ||= text.hasAttribute(CUT_ATTR);
    text.removeAttribute(CUT_ATTR);
  }
  return wereCut;
}

const CUT_ATTR = LAYOUT_NOTES.cut;
export const CUT_TEXT = `[${CUT_ATTR}]`;

/** Texts that are cut alike share a rule. Those that nobody uses any more go when there are this many. */
const known = new Set<string>();
const MANY = 1000;

/** Written anew, a style has the browser look at every text that it is about; a rule that is added only at its own. */
let rules: CSSStyleSheet | null = null;

function addRules(cuts: readonly string[]): void {
  if (!rules) {
    rules = new CSSStyleSheet();
    document.adoptedStyleSheets.push(rules);
  }
  if (known.size > MANY) {
    known.clear();
    rules.replaceSync('');
    const used = Array.from(document.querySelectorAll(CUT_TEXT), (text) => text.getAttribute(CUT_ATTR)!);
    addRules(used);
  }
  for (const cut of cuts) {
    if (known.has(cut)) continue;
    known.add(cut);
    const [from, to] = cut.split(' ');
    rules.insertRule(
      `[${CUT_ATTR}="${cut}"]::before { height: ${to}px; shape-outside: inset(${from}px 0 0); }`,
      rules.cssRules.length,
    );
  }
}

const LOOK = `
${CUT_TEXT} { display: flow-root; }
li${CUT_TEXT} { display: flow-root list-item; }
${CUT_TEXT}::before { content: ""; float: left; width: 100%; }
@media print { ${CUT_TEXT}::before { display: none; } }`;
