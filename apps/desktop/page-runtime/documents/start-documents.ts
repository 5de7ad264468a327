/** Installs everything that makes a page a document, in the order in which it hears events. */
import { installChips } from './chips.ts';
import { installDocumentLook } from './document-look.ts';
import { installMargins } from './margins/install-margins.ts';
import { installReadingReport } from './reading-report.ts';
import { installShellKeys } from './shell-keys.ts';
import { installTabOperations } from './tab-operations.ts';

/** What must hear a press before the page's own selecting does. */
export function startDocumentPresses(): void {}

export function startDocuments(): void {
  installShellKeys();
  installTabOperations();
  installDocumentLook();
  installChips();
  installReadingReport();
  installMargins();
}
