/** Installs everything that makes a page a document, in the order in which it hears events. */
import { installChips } from './chips.ts';
import { installColumnCommands } from './columns/column-commands.ts';
import { installColumnGuides } from './columns/column-guides.ts';
import { installCover } from './cover/install-cover.ts';
import { installDocumentLook } from './document-look.ts';
import { startForms } from './forms/start-forms.ts';
import { installIntelEdits } from './intel-edits.ts';
import { installIntelSpots } from './intel-spots.ts';
import { installLinkedValues } from './linked/install-linked-values.ts';
import { installMargins } from './margins/install-margins.ts';
import { installMedia } from './media/install-media.ts';
import { installObjectChips } from './object-chips/install-chips.ts';
import { installPageCommands } from './pages/page-commands.ts';
import { installPagination } from './pages/paginate.ts';
import { installPlaceholderPresses, installPlaceholders } from './placeholders/install-placeholders.ts';
import { installReadingReport } from './reading-report.ts';
import { installReferences } from './references/install-references.ts';
import { installShellKeys } from './shell-keys.ts';
import { installTabOperations } from './tab-operations.ts';
import { installCiting } from './writing/citing.ts';
import { installWriting, installWritingPresses } from './writing/install-writing.ts';
import { installSignatureLines } from './writing/signature-lines.ts';

/** What must hear a press before the page's own selecting does. */
export function startDocumentPresses(): void {
  installPlaceholderPresses();
  installWritingPresses();
}

/**
 * The calls run one after another, and one that throws leaves those behind it uninstalled.
 */
export function startDocuments(): void {
  // Listens for `keydown` on `document` while the event bubbles, and passes over keys whose
  // default is already prevented. Listeners on one target run in the order they were added.
  // Further down, this call would come after any such listener that the calls before it add, and
  // one that prevents the default would keep the key from the shell.
  installShellKeys();
  // Adds handlers for the host messages `rail:op` and `set-content`, not for DOM events, so its
  // place does not decide who hears a key first.
  installTabOperations();
  installDocumentLook();
  installChips();
  installReadingReport();
  installIntelSpots();
  installIntelEdits();
  installPagination();
  installPageCommands();
  installColumnCommands();
  installColumnGuides();
  installMargins();
  installReferences();
  installLinkedValues();
  installWriting();
  installCiting();
  installSignatureLines();
  startForms();
  installMedia();
  installPlaceholders();
  installObjectChips();
  installCover();
}
