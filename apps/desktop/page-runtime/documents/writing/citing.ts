/** Puts a citation behind what is selected. Its source and the place in it stand on the mark, so that it can follow them. */
import type { Citation } from '#shared/documents/tool-commands.ts';
import { CITE_ATTR, CITE_PLACE_ATTR, citationText, report } from '../../editing/document-tools/citations.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { insertInLine } from './at-caret.ts';

export function installCiting(): void {
  registerToolbarCommands({
    docCite({ value = '' }) {
      const { id, form, at = '' } = JSON.parse(value) as Citation;
      const mark = document.createElement('span');
      mark.setAttribute(CITE_ATTR, id);
      if (at) mark.setAttribute(CITE_PLACE_ATTR, at);
      mark.textContent = citationText(form, at);
      if (insertInLine(mark, 'Citation')) report(false);
    },
  });
}
