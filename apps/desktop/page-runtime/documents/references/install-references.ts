/** What in a document tells about another place of it: contents, notes, captions, bookmarks, fields and links. */
import type { ReferenceChoice } from '#shared/documents/tool-commands.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { provideDocuments } from '../../core/neighbours/documents.ts';
import { joinSteps } from '../../editing/session/text-session.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import {
  docFragmentTarget,
  docGoToAnchor,
  docLinkDestination,
  followInDocument,
  goToPlace,
} from './anchors.ts';
import { insertBookmark, insertReference } from './bookmarks.ts';
import { insertCaption } from './captions.ts';
import { followTypedHeading, insertContents, listHeadingsNow } from './contents.ts';
import { followMarks, insertFootnote, reconcileFootnotes } from './footnotes.ts';
import { installLinkChip } from './link-chip.ts';

export function installReferences(): void {
  provideDocuments({
    docFragmentTarget,
    docLinkDestination,
    docGoToAnchor,
    reconcileFootnotes,
    listHeadingsNow,
  });
  onHostMessage('page:go-to', goToPlace);
  registerToolbarCommands({
    insertContents,
    insertFootnote,
    insertCaption,
    insertBookmark: ({ value = '' }) => insertBookmark(value),
    insertReference: ({ value = '{}' }) => insertReference(JSON.parse(value) as ReferenceChoice),
  });
  // Ahead of whoever takes down what an input changed: the notes are part of it.
  document.addEventListener(
    'input',
    (event) => followMarks(((event as InputEvent).inputType ?? '').startsWith('insertFrom')),
    true,
  );
  joinSteps(() => followMarks(true));
  document.addEventListener('input', followTypedHeading);
  document.addEventListener('click', followInDocument, true);
  installLinkChip();
}
