/** Formats that the browser applies by itself, from a menu of the system, get the tags that documents keep. */
import { nearestListBlock } from '../../editing/blocks/chosen-blocks.ts';
import { withSelectionPreserved } from '../../editing/blocks/inline-format.ts';
import { normalizeDocInlineTags } from '../../editing/blocks/inline-tags.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';

/**
 * Called on input, when the browser has already changed the markup.
 */
export function tidyNativeFormat({ inputType }: Pick<InputEvent, 'inputType'>): void {
  if (!NATIVE_FORMAT_INPUTS.has(inputType)) return;
  // Without a list block around the caret, the whole open text is tidied.
  const block = nearestListBlock(getSelection()?.anchorNode ?? null) ?? editingElement;
  // Text outside a tab keeps the browser's tags.
  if (block?.closest(DOC_TAB)) withSelectionPreserved(() => normalizeDocInlineTags(block));
}

/**
 * Ordinary typing, such as `insertText`, isn't listed and returns before the selection is read.
 */
const NATIVE_FORMAT_INPUTS: ReadonlySet<string> = new Set([
  'formatBold',
  'formatItalic',
  'formatUnderline',
  'formatStrikeThrough',
  'formatSuperscript',
  'formatSubscript',
  'formatFontName',
  'formatFontColor',
  'formatBackColor',
  'formatRemove',
]);
