/**
 * Puts a citation behind what is selected, parted from its words. Its source and the place in it stand on the mark, so that it
 * can follow them.
 */
import type { Citation } from '#shared/documents/tool-commands.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../../editing/blocks/chosen-blocks.ts';
import { CITE_ATTR, CITE_PLACE_ATTR, citationText, report } from '../../editing/document-tools/citations.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { lineBefore } from '../../editing/words/word-range.ts';
import { caretBehind, changeAtCaret, insertInLine } from './at-caret.ts';

export function installCiting(): void {
  registerToolbarCommands({
    docCite({ value = '' }) {
      const { id, form, at = '' } = JSON.parse(value) as Citation;
      const mark = document.createElement('span');
      mark.setAttribute(CITE_ATTR, id);
      if (at) mark.setAttribute(CITE_PLACE_ATTR, at);
      mark.textContent = citationText(form, at);
      const isCited = changeAtCaret(LABEL, () => {
        partFromWord();
        insertInLine(mark, LABEL);
      });
      if (isCited) report(false);
    },
  });
}

const LABEL = 'Citation';

/** Also from the citation before it. The browser leaves the caret at the end of that one's own words. */
function partFromWord(): void {
  const selection = getSelection()!;
  selection.collapseToEnd();
  const cited = elementOf(selection.anchorNode)!.closest(`[${CITE_ATTR}]`);
  if (cited) caretBehind(cited);
  const { anchorNode: node, anchorOffset: at } = selection;
  const line = elementOf(node)!.closest(TEXT_BLOCKS);
  if (!line || !PARTED.test(lineBefore(line, node!, at))) return;
  const space = document.createTextNode(' ');
  selection.getRangeAt(0).insertNode(space);
  caretBehind(space);
}

/** Words that have spaces between them, and what ends them. */
const PARTED = /(?:[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{N}][.,;:!?"”’»)\]]*)$/u;
