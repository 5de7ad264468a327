/** How the pages of a tab are numbered, and where the number stands. */
import type { PageNumberSettings } from '#shared/documents/tool-commands.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { currentTab } from '../session/document-places.ts';
import { changesAsOneStep } from '../session/text-session.ts';
import { applyToolbarAction, type ToolbarCommands } from '../toolbar/dispatcher.ts';
import { type AttributeChange, setAttrs } from './attribute-changes.ts';

/**
 * Without a value nothing is set, and the tab keeps its numbering.
 */
export const PAGE_NUMBER_COMMANDS: ToolbarCommands = {
  docPageNumbers: ({ value = '{}' }) => pageNumbers(JSON.parse(value) as PageNumberSettings),
};

/**
 * A setting that is missing or unknown is left as it is. Each default (continue, decimal, a first
 * page like the others) is stored as no attribute, so null takes it away.
 */
export function pageNumbers({ numbering, format, firstPage, add, align }: PageNumberSettings): void {
  const tab = currentTab();
  if (!tab || blockedByReadOnly()) return;
  const changes: AttributeChange[] = [];
  if (numbering === 'restart' || numbering === 'continue') {
    changes.push([tab, 'data-lx-page-numbering', numbering === 'restart' ? 'restart' : null]);
  }
  if (format === 'decimal' || format === 'roman' || format === 'alpha') {
    changes.push([tab, 'data-lx-page-number-format', format === 'decimal' ? null : format]);
  }
  if (typeof firstPage === 'boolean') {
    changes.push([tab, 'data-lx-first-page-different', firstPage ? null : '']);
  }
  // The attributes, a new footer and its alignment are undone together.
  changesAsOneStep(LABEL, () => {
    setAttrs(changes, LABEL);
    // A footer is added only if asked for and none is there. It is looked up again afterwards,
    // since the command may have just put it in.
    if (!footerOf(tab) && add === true) applyToolbarAction({ command: 'insertRunningFooter' });
    const footer = footerOf(tab);
    if (footer && (align === 'left' || align === 'center' || align === 'right')) alignFooter(footer, align);
  });
  // Comes last, so the pages are laid out with the new settings and footer.
  documents.schedulePagination();
}

const LABEL = 'Page numbers';

/** The one that is saved; its copies on every page are drawn from it. */
function footerOf(tab: Element): HTMLElement | null {
  return tab.querySelector('[data-lx-doc-footer]:not([data-lxp-running])');
}

/**
 * Left is written as no alignment, and an emptied style attribute is dropped. The footer then
 * reads as it did before "right" was set, and without a difference in its markup nothing is
 * committed.
 */
function alignFooter(footer: HTMLElement, align: string): void {
  runDocumentTool((host) => {
    const before = footer.outerHTML;
    footer.style.textAlign = align === 'left' ? '' : align;
    dropEmptyStyle(footer);
    if (footer.outerHTML !== before) host.commit([{ el: footer, before }], LABEL);
  });
}
