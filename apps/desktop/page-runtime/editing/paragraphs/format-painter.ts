/**
 * The format painter: takes the look of the text at the caret, and puts it on the words that are selected next, or on the
 * word that is pressed. It paints once, or until it is put away; Escape puts it away, too.
 */
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { chromeStyle, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { browserState, type InlineFormat, selectionAllHas } from '../blocks/inline-format.ts';
import { textsIn } from '../blocks/range-nodes.ts';
import { caretContextFor } from '../session/text-hosts.ts';
import { changeAsStep } from '../session/text-session.ts';
import { applyToolbarAction, type ToolbarCommands } from '../toolbar/dispatcher.ts';
import { paintFormat, queryFormattingState } from '../toolbar/formatting-report.ts';
import { wordRangeAt } from '../words/word-range.ts';
import { type DocToolHost, documentEditor, runDocumentTool } from './document-editor.ts';
import { hexColour } from './paragraph-readout.ts';
import { readStartRoom, startSideOf, writeStartRoom } from './start-room.ts';

export interface PaintedFormat {
  bold: boolean;
  italic: boolean;
  underline: boolean;
  strike: boolean;
  sup: boolean;
  sub: boolean;
  fontFamily: string;
  fontSizePt: number;
  /** "#" and six digits. */
  color: string;
  /** The same form, or empty without a highlight. */
  highlight: string;
  /** What the paragraph itself says, by property; empty where it says nothing. */
  para: Record<ParagraphProperty, string>;
}

export const PAINTER_COMMANDS: ToolbarCommands = { docPaintFormat };

/** The look of the text where the selection starts. */
export function capture(host: DocToolHost): PaintedFormat | null {
  const selection = getSelection();
  const start = selection?.rangeCount ? selection.getRangeAt(0).startContainer : null;
  const el = elementOf(start);
  const block = host.blockOf(start);
  if (!el || !block) return null;
  const style = getComputedStyle(el);
  const lined = el.closest('u, s, strike, del');
  const lines = `${style.textDecorationLine} ${lined && block.contains(lined) ? lined.localName : ''}`;
  return {
    bold: (Number.parseInt(style.fontWeight, 10) || 400) >= 600,
    italic: style.fontStyle === 'italic',
    underline: /underline|\bu\b/.test(lines),
    strike: /line-through|\b(?:s|strike|del)\b/.test(lines),
    sup: el.closest('sup') !== null,
    sub: el.closest('sub') !== null,
    fontFamily: style.fontFamily,
    fontSizePt: sizeInPoints(style),
    color: hexColour(style.color) || BLACK,
    highlight: highlightAt(el, block),
    para: paragraphStyle(block),
  };
}

/** Puts the cursor over the text that says what a press will do. */
export function ensurePaintCursor(): void {
  const tab = `[${PAINTING_ATTR}] [data-lx-doc-tab]`;
  chromeStyle(
    'lx-paint-cursor',
    'paint-cursor',
    `${tab}, ${tab} * { cursor: url('data:image/svg+xml,${encodeURIComponent(ROLLER)}') 11 21, text !important; }`,
  );
}

/** Paints the selection, else the word with the caret. False when there is neither. */
export function applyPainted(host: DocToolHost, format: PaintedFormat): boolean {
  const selection = getSelection();
  if (!selection?.rangeCount) return false;
  const caret = selection.getRangeAt(0);
  if (caret.collapsed) {
    const block = host.blockOf(caret.startContainer);
    const word = block && wordRangeAt(block, caret);
    if (!word) return false;
    selection.removeAllRanges();
    selection.addRange(word);
  }
  const blocks = host.blocks();
  if (!blocks.length) return false;
  const before = blocks.map((el) => ({ el, before: el.outerHTML }));
  // The formats are commands with steps of their own, unless they are part of another one.
  changeAsStep(LABEL, () => {
    try {
      paintLetters(host, selection, format);
    } catch (error) {
      console.warn(
        '[paint-format] inline apply failed',
        String((error as Error)?.message ?? error).slice(0, 160),
      );
    }
    for (const block of blocks) {
      if (!block.isConnected) continue;
      paintParagraph(block, format.para);
      host.normalize(block);
    }
  });
  host.commit(
    before.filter((each) => each.el.isConnected && each.el.outerHTML !== each.before),
    LABEL,
  );
  return true;
}

/** On the root element while a format waits to be painted. */
const PAINTING_ATTR = 'data-lx-painting';
const LABEL = 'Paint format';
const BLACK = '#000000';

const PARAGRAPH = [
  'textAlign',
  'lineHeight',
  'marginTop',
  'marginBottom',
  'textIndent',
  'paddingLeft',
  'marginLeft',
] as const;
type ParagraphProperty = (typeof PARAGRAPH)[number];

let painted: PaintedFormat | null = null;
let armed = new AbortController();

/** "once", "keep" or "off". */
function docPaintFormat({ value }: ToolbarAction): void {
  putAway();
  const mode = value === 'once' || value === 'keep' ? value : 'off';
  painted = mode === 'off' || blockedByReadOnly() ? null : capture(documentEditor);
  if (painted) {
    ensurePaintCursor();
    document.documentElement.setAttribute(PAINTING_ATTR, '');
    paintFormat.mode = mode;
    const { signal } = armed;
    document.addEventListener('mouseup', onRelease, { capture: true, signal });
    window.addEventListener('keydown', onKey, { capture: true, signal });
  }
  queryFormattingState();
}

function putAway(): void {
  armed.abort();
  armed = new AbortController();
  painted = null;
  paintFormat.mode = 'off';
  document.documentElement.removeAttribute(PAINTING_ATTR);
}

/** The browser settles the selection only after the release of the pointer. */
function onRelease(event: MouseEvent): void {
  const target = elementOf(event.target);
  if (event.button !== 0 || !target || isOverlayElement(target) || !caretContextFor(target)) return;
  setTimeout(() => {
    const format = painted;
    if (!format || !runDocumentTool((host) => applyPainted(host, format)) || paintFormat.mode !== 'once')
      return;
    putAway();
    queryFormattingState();
  });
}

function onKey(event: KeyboardEvent): void {
  if (event.key !== 'Escape') return;
  event.preventDefault();
  event.stopImmediatePropagation();
  putAway();
  queryFormattingState();
}

/** What the words have of their own goes first. A font, a size or a colour that they show then anyway is not written. */
function paintLetters(host: DocToolHost, selection: Selection, format: PaintedFormat): void {
  const run = (command: CommandName, value?: string) =>
    applyToolbarAction({ command, ...(value === undefined ? {} : { value }) });
  const range = () => selection.getRangeAt(0);
  const lacks = (shown: (style: CSSStyleDeclaration) => boolean) =>
    textsIn(range()).some(({ text }) => !shown(getComputedStyle(text.parentElement!)));

  run('removeFormat');
  const toggles: [InlineFormat, boolean][] = [
    ['bold', format.bold],
    ['italic', format.italic],
    ['underline', format.underline],
    ['strikethrough', format.strike],
  ];
  for (const [name, wanted] of toggles) {
    if ((selectionAllHas(range(), name, document.body) ?? wanted) !== wanted) run(name);
  }
  if (browserState(document, 'superscript') !== format.sup) run('superscript');
  if (browserState(document, 'subscript') !== format.sub) run('subscript');
  const { color, highlight, fontFamily, fontSizePt } = format;
  if (color && color !== BLACK && lacks((style) => hexColour(style.color) === color)) run('foreColor', color);
  if (highlight) run('backColor', highlight);
  if (fontFamily && lacks((style) => style.fontFamily === fontFamily)) run('fontName', fontFamily);
  if (fontSizePt && !range().collapsed && lacks((style) => sizeInPoints(style) === fontSizePt)) {
    host.sizeRange(range(), `${fontSizePt}pt`);
  }
}

/** What belongs to a border stays with the paragraph that has the border. */
function paragraphStyle(block: HTMLElement): Record<ParagraphProperty, string> {
  const { style } = block;
  const found = Object.fromEntries(PARAGRAPH.map((name) => [name, style[name]]));
  const { border, hanging } = readStartRoom(block);
  const isMirrored = startSideOf(block) === 'right';
  if (isMirrored) found.marginLeft = style.marginRight;
  if (isMirrored || border) found.paddingLeft = hanging ? `${hanging}pt` : '';
  return found as Record<ParagraphProperty, string>;
}

function paintParagraph(block: HTMLElement, para: Record<ParagraphProperty, string>): void {
  const { border } = readStartRoom(block);
  const { paddingLeft, marginLeft, ...others } = para;
  Object.assign(block.style, others);
  const side = startSideOf(block) === 'right' ? 'Right' : 'Left';
  block.style[`margin${side}`] = marginLeft;
  if (border) writeStartRoom(block, { border, hanging: Number.parseFloat(paddingLeft) || 0 });
  else block.style[`padding${side}`] = paddingLeft;
  dropEmptyStyle(block);
}

function highlightAt(el: Element, block: Element): string {
  for (let at: Element | null = el; at && at !== block; at = at.parentElement) {
    const colour = hexColour(getComputedStyle(at).backgroundColor);
    if (colour) return colour;
  }
  return '';
}

/** To the nearest half point. */
function sizeInPoints({ fontSize }: CSSStyleDeclaration): number {
  return Math.round((Number.parseFloat(fontSize) || 14.667) * 1.5) / 2;
}

/** Dark with a light rim: it is seen on any paper. The end of its handle points. */
const ROLLER = `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" fill="none" stroke-linecap="round" stroke-linejoin="round"><path d="M4 3h13v5H4zM17 5.5h3.5v5.5H11v3" stroke="#fff" stroke-width="4.5"/><path d="M9.5 14h3v7h-3z" stroke="#fff" stroke-width="4.5"/><path d="M17 5.5h3.5v5.5H11v3" stroke="#1c2321" stroke-width="1.8"/><path d="M4 3h13v5H4zM9.5 14h3v7h-3z" fill="#0c716b" stroke="#1c2321" stroke-width="1.5"/></svg>`;
