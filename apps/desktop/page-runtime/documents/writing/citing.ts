/**
 * Puts a citation behind what is selected, parted from its words. Its source and the place in it stand on the mark, so that it
 * can follow them.
 */
import type { Citation } from '#shared/documents/tool-commands.ts';
import { CITE_ATTR, CITE_PLACE_ATTR, citationText, report } from '../../editing/document-tools/citations.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { changeAtCaret, insertInLine } from './at-caret.ts';

export function installCiting(): void {
  registerToolbarCommands({
    docCite({ value = '' }) {
      const { id, form, at = '' } = JSON.parse(value) as Citation;
      const mark = document.createElement('span');
      mark.setAttribute(CITE_ATTR, id);
      if (at) mark.setAttribute(CITE_PLACE_ATTR, at);
      mark.textContent = citationText(form, at);
      const isCited = changeAtCaret(LABEL, (range) => {
        partFromWord(range);
        insertInLine(mark, LABEL);
      });
      if (isCited) report(false);
    },
  });
}

const LABEL = 'Citation';

function partFromWord(range: Range): void {
  range.collapse(false);
  const { startContainer: text, startOffset: at } = range;
  if (!(text instanceof Text) || !PARTED.test(text.data.slice(0, at))) return;
  text.insertData(at, ' ');
  getSelection()?.collapse(text, at + 1);
}

/** Words that have spaces between them, and what ends them. */
const PARTED = /(?:[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{N}][.,;:!?"”’»)\]]*)$/u;
