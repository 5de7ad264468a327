/** Applies the person's writing preferences to what they type in the text of a document. */
import type { DocTypingPrefs } from '#shared/documents/typing-prefs.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { aiPartner } from '../../core/neighbours/ai-partner.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { nearestListBlock } from '../../editing/blocks/chosen-blocks.ts';
import { docLang } from '../../editing/paragraphs/document-editor.ts';
import { suggestingAs } from '../../editing/review/suggestions.ts';
import { isCaretTextHost } from '../../editing/session/text-hosts.ts';
import { changeLineAsStep } from '../../editing/session/text-session.ts';
import { docTypingPrefsNow } from '../../editing/session/typing-preferences.ts';
import { leaveCaption } from '../references/captions.ts';
import { breakNoteLine } from '../references/footnotes.ts';
import { addressAtEnd, typedChange } from './typed-words.ts';

/**
 * The place of the caret as docTypingRuleKey found it, gathered before anything is typed.
 */
export interface TypingPlace {
  /**
   * The offset counts within this one text node, whereas textBefore may run over several nodes.
   * Without a caret no rule applies.
   */
  caret: { node: Text; offset: number } | null;
  /** The text of the paragraph up to the caret. */
  textBefore: string;
  prefs: DocTypingPrefs;
  lang: string;
}

/** Answers whether it dealt with the key. */
export function docTypingRuleKey(event: KeyboardEvent, host: HTMLElement): boolean {
  // Asked before all other conditions, so it gets the key even outside a document or with a
  // modifier held.
  if (aiPartner.escapeInlineRun(event)) return true;
  if (!docShellOn || !isCaretTextHost(host) || event.ctrlKey || event.metaKey || event.altKey) return false;
  if (leaveCaption(event)) return true;
  if (breakNoteLine(event, host)) return true;
  // A suggestion shows what was typed.
  if (event.key.length !== 1 || suggestingAs !== null) return false;
  // A selected range leaves node null, and the rules stay out of it.
  const selection = getSelection();
  const node = selection?.isCollapsed ? selection.anchorNode : null;
  const block = nearestListBlock(node);
  // The paragraph has to lie inside the host. Were the block a host itself, textBefore would start
  // at the beginning of the whole text instead of the paragraph.
  if (!node || !host.contains(node) || !block || isCaretTextHost(block)) return false;
  const offset = selection!.anchorOffset;
  // The caret may sit in an element rather than in text. That is accepted just at the beginning of
  // a line, where no letters of the line stand before it.
  if (!(node instanceof Text) && !beginsLine(node, offset)) return false;
  if (elementOf(node)?.closest(LEFT_ALONE) || blockedByReadOnly()) return false;
  // At the beginning of a line an empty, detached text node with offset 0 takes the caret's place.
  // Rules that replace nothing, such as an opening quotation mark, still work there, and those
  // that take letters back are refused by the offset check in applyTypingRule.
  return applyTypingRule(event, {
    caret: node instanceof Text ? { node, offset } : { node: new Text(), offset: 0 },
    textBefore: textBetween(block, node, offset),
    prefs: docTypingPrefsNow(),
    lang: docLang(node),
  });
}

/** An empty line has no text yet. */
function beginsLine(node: Node, offset: number): boolean {
  // At offset 0 there is no child before the caret, so this is undefined and counts as the
  // beginning.
  const before = node.childNodes[offset - 1];
  return !before || before.nodeName === 'BR';
}

/** The words of a paragraph up to a place. The end of a line parts them as a space does. Each letter asks: a poem may have thousands. */
function textBetween(block: Element, node: Node, offset: number): string {
  const pieces = document.createTreeWalker(block, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  // Starts at the caret and walks backwards to the block, so text behind the caret costs nothing.
  // A text node has no children and stands for itself.
  pieces.currentNode = node.childNodes[offset - 1] ?? node;
  const words: string[] = [];
  for (let piece: Node | null = pieces.currentNode; piece; piece = pieces.previousNode()) {
    // Pieces are gathered from last to first: "one", a line break and "two" arrive as "two", " ",
    // "one" and are turned round at the end.
    if (piece instanceof Text) words.push(piece === node ? piece.data.slice(0, offset) : piece.data);
    else if (piece.nodeName === 'BR') words.push(' ');
  }
  return words.reverse().join('').replaceAll('\u200B', '');
}

export function applyTypingRule({ key }: Pick<KeyboardEvent, 'key'>, place: TypingPlace): boolean {
  const { caret, textBefore, prefs, lang } = place;
  if (!caret) return false;
  // Asked before typedChange, which has a rule for the space too. If no link can be made, the
  // space goes on to that rule.
  if (key === ' ' && prefs.autoLinks && linkAddress(textBefore, caret.node)) return true;
  const change = typedChange(key, textBefore, prefs, lang);
  // The letters to replace must lie in the caret's own text node. If "(" stands in a bold run and
  // "c" behind it, the offset is 1 but the sign takes 2, so the key is left alone.
  if (!change || caret.offset < change.takes) return false;
  // An apostrophe inside a word goes in directly, without a step that would bring back the
  // straight one.
  if (!change.keepsTyped) return type(change.puts);
  if (!type(key)) return false;
  // The key is typed first and replaced in a second step: "(c" becomes "(c)" and then "©", and one
  // undo gives "(c)" back.
  changeLineAsStep('Typing', () => replaceBehind(change.takes, key, change.puts));
  return true;
}

const LEFT_ALONE = 'pre, code, [data-lx-grid] :is(td, th), [data-lx-formula], [data-lx-grid-formula]';

/**
 * Goes through the browser's own editing, which puts the caret behind the new text. False means
 * that nothing was typed.
 */
function type(text: string): boolean {
  return document.execCommand('insertText', false, text);
}

/** Replaces so many letters, and the one just typed unless it stays. */
function replaceBehind(count: number, typed: string, text: string): void {
  const selection = getSelection()!;
  const node = selection.anchorNode;
  // A typed letter that also ends the replacement is not rewritten, so a space stays the way the
  // browser put it in, which may be a no-break space.
  const stays = text.endsWith(typed) ? typed.length : 0;
  // For "a--" and then "b" the caret is at 4, so start is 4 - 1 - 2 = 1. The two hyphens become
  // "—", "b" stays, and the caret goes to 1 + 2 = 3.
  const start = selection.anchorOffset - typed.length - count;
  if (!(node instanceof Text) || start < 0) return;
  node.replaceData(start, count + typed.length - stays, text.slice(0, text.length - stays));
  selection.collapse(node, start + text.length);
}

/** Types the space, and makes a link of the address before it. */
function linkAddress(textBefore: string, node: Text): boolean {
  // Inside a link no second one is made.
  const address = node.parentElement?.closest('a') ? null : addressAtEnd(textBefore);
  const href = address && textEditing.__normalizeLinkUrl(address.href);
  // Up to here nothing has changed, so false still leaves the key to the other rules. Once the
  // space is typed the key is dealt with, even if no link comes of it.
  if (!address || !href || !type(' ')) return false;
  changeLineAsStep('Link', () => {
    const { anchorNode, anchorOffset } = getSelection()!;
    // Leaves out the space just typed and the punctuation behind the address. With "at (" before
    // an address of 15 letters and ")" after it, the caret is at 21, end is 19 and start is 4.
    const end = anchorOffset - 1 - address.behind;
    const start = end - address.text.length;
    // An address spread over several text nodes doesn't match here and stays plain text.
    if (!(anchorNode instanceof Text) || anchorNode.data.slice(Math.max(0, start), end) !== address.text)
      return;
    const words = document.createRange();
    words.setStart(anchorNode, start);
    words.setEnd(anchorNode, end);
    const link = document.createElement('a');
    // Both ends lie in one text node, so no element is cut in half, which would make this call
    // throw.
    words.surroundContents(link);
    textEditing.__stampLinkAttrs(link, href);
    const rest = link.nextSibling;
    // The caret goes behind the punctuation and the space, outside the link, so the next letters
    // don't become part of it.
    if (rest) getSelection()?.collapse(rest, address.behind + 1);
  });
  return true;
}
