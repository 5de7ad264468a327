/** A marker typed at the start of a paragraph, then Space, makes it a list, a heading or a quote. */
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { besideIt } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { isList, takeInListBelow } from '../lists/list-rows.ts';
import { isListable, listOf, manualListToggle } from '../lists/list-toggle.ts';
import { isCaretTextHost, placeCaretInEmptyHost } from '../session/text-hosts.ts';
import { changeAsStep } from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { bareCaretIn, SEEN } from './block-joins.ts';
import { typeText } from './typed-text.ts';

type Shortcut = { list: 'ul' | 'ol'; check?: 'open' | 'done' } | { block: string };

/**
 * A key must equal the paragraph's whole trimmed text, so "1." starts a list while "2." or seven
 * hashes stay plain text.
 */
const SHORTCUTS: Readonly<Record<string, Shortcut>> = {
  '*': { list: 'ul' },
  '-': { list: 'ul' },
  '+': { list: 'ul' },
  '1.': { list: 'ol' },
  '1)': { list: 'ol' },
  '[]': { list: 'ul', check: 'open' },
  '[ ]': { list: 'ul', check: 'open' },
  '[x]': { list: 'ul', check: 'done' },
  '[X]': { list: 'ul', check: 'done' },
  '#': { block: 'h1' },
  '##': { block: 'h2' },
  '###': { block: 'h3' },
  '####': { block: 'h4' },
  '#####': { block: 'h5' },
  '######': { block: 'h6' },
  '>': { block: 'blockquote' },
};

/** Answers whether the Space was such a shortcut. */
export function markdownShortcut(event: KeyboardEvent, host: HTMLElement): boolean {
  if (event.key !== ' ' && event.code !== 'Space') return false;
  if (event.shiftKey || event.metaKey || event.ctrlKey || event.altKey || !isCaretTextHost(host)) return false;
  const paragraph = paragraphBehindCaret(host);
  // Text behind the marker makes the lookup miss: "# Title" is no key, and neither is the '' of an
  // empty paragraph.
  const marker = paragraph?.textContent?.trim() ?? '';
  // Without the own-property check, a paragraph reading "constructor" would find a member that
  // every object inherits and count as a shortcut.
  const shortcut = Object.hasOwn(SHORTCUTS, marker) ? SHORTCUTS[marker] : undefined;
  // Each refusal comes before the space is typed, so a false answer leaves the document as it was.
  if (!paragraph || !shortcut || paragraph.querySelector(SEEN) || !isListable(paragraph)) return false;
  // Whoever takes the list back has written what stands there then, with its space.
  typeText(' ');
  changeAsStep('block' in shortcut ? 'setBlockType' : 'list', () => {
    // Marker and space go inside the step, so that taking it back restores both.
    paragraph.replaceChildren();
    if ('block' in shortcut) {
      // The caret's text has just been removed, and the toolbar action is told only a command and
      // a value, not which block. So the caret is put back into the paragraph first.
      placeCaretInEmptyHost(paragraph);
      applyToolbarAction({ command: 'setBlockType', value: shortcut.block });
    } else {
      makeRow(paragraph, shortcut);
    }
  });
  return true;
}

function makeRow(paragraph: HTMLElement, { list, check }: Extract<Shortcut, { list: string }>): void {
  // The toggle hands back no row, so the id is fixed beforehand and used to find the list item
  // afterwards.
  const id = getOrAssignElementId(paragraph);
  if (!manualListToggle(paragraph, list)) return;
  const row = document.querySelector<HTMLElement>(`li[${ELEMENT_ID_ATTR}="${CSS.escape(id)}"]`);
  if (!row) return;
  // The list carries the checklist mark, the row its tick: "[]" sets only the first, "[x]" sets
  // both.
  if (check) listOf(row)?.setAttribute('data-lx-list', 'check');
  if (check === 'done') row.setAttribute('data-lx-checked', '');
  placeCaretInEmptyHost(row);
  // "1." begins to count anew; a bullet right below bullets is one more of them.
  const own = listOf(row);
  const above = own && besideIt(own, 'previousElementSibling');
  if (list === 'ul' && isList(above)) takeInListBelow(above);
}

/** The paragraph that holds the caret, when the caret stands at its end. */
function paragraphBehindCaret(host: HTMLElement): HTMLElement | null {
  const caret = bareCaretIn(host);
  const block = caret && nearestListBlock(caret.startContainer);
  if (!caret || block?.localName !== 'p' || !host.contains(block)) return null;
  const { startContainer: node, startOffset: offset } = caret;
  // In "##" the caret must be at offset 2 of 2; at offset 1 the Space is an ordinary one.
  if (node instanceof Text) return offset === node.length && !hasTextAfter(node, block) ? block : null;
  // In an element the offset counts child nodes, not letters.
  return offset === node.childNodes.length ? block : null;
}

/**
 * Only characters count: a trailing line break element yields an empty string, so the caret still
 * passes as being at the end.
 */
function hasTextAfter(text: Text, block: Element): boolean {
  const rest = document.createRange();
  rest.setStartAfter(text);
  rest.setEnd(block, block.childNodes.length);
  return rest.toString() !== '';
}
