/**
 * The design, the colours and the cover of a document. A theme and a cover are settings of its root, which are undone
 * like any other; the theme's style in the head follows the root.
 */
import { DOC_THEME_ATTR, docThemeById } from '#shared/documents/doc-themes.ts';
import { PAGE_COLOR_ATTR } from '#shared/documents/document-markup.ts';
import { applyDocDesign, applyDocTheme, isDesignNode } from '#shared/documents/dom/apply-design.ts';
import { DOC_COVER_VALUES } from '#shared/page/format/document-values.ts';
import { withDeclaration } from '#shared/page/style-text.ts';
import { noteAuthored } from '../core/collaboration/page-head.ts';
import { onAttributesChanged } from '../core/hygiene/page-watch.ts';
import { blockedByReadOnly } from '../core/locks/read-only.ts';
import { provideDocuments } from '../core/neighbours/documents.ts';
import { setAttrs } from '../editing/document-tools/attribute-changes.ts';
import { documentRoot } from '../editing/session/document-places.ts';
import { registerToolbarCommands } from '../editing/toolbar/dispatcher.ts';

export function installDocumentLook(): void {
  provideDocuments({
    applyDocDesign(doc, design) {
      const hasChanged = applyDocDesign(doc, design);
      noteAuthored([...doc.head.children].filter(isDesignNode));
      return hasChanged;
    },
  });
  registerToolbarCommands({
    docTheme: ({ value = '' }) =>
      applyDocPageSetup({ [DOC_THEME_ATTR]: docThemeById(value)?.id ?? null }, 'Colours'),
    /** The paper's own colour; anything but a colour takes it away. */
    docPageColor({ value = '' }) {
      const color = /^#[\da-f]{6}$/i.test(value) ? value.toLowerCase() : '';
      const style = withDeclaration(documentRoot()?.getAttribute('style') ?? '', '--lx-doc-paper', color);
      applyDocPageSetup(
        { [PAGE_COLOR_ATTR]: color || null, style: style.trim() ? style : null },
        'Page colour',
      );
    },
    docCover({ value }) {
      const cover = DOC_COVER_VALUES.find((name) => name === value) ?? null;
      applyDocPageSetup({ 'data-lx-doc-cover': cover, 'data-lx-doc-cover-hidden': null }, 'Cover');
    },
  });
  onAttributesChanged([DOC_THEME_ATTR], followTheme);
}

/** Writes attributes of the document's root as one change; null takes one away. */
export function applyDocPageSetup(setup: Record<string, string | null>, label: string): void {
  const root = documentRoot();
  if (!root || blockedByReadOnly()) return;
  setAttrs(
    Object.entries(setup).map(([name, value]) => [root, name, value]),
    label,
  );
}

function followTheme(): void {
  const id = documentRoot()?.getAttribute(DOC_THEME_ATTR) ?? null;
  // A theme that this version doesn't know came with its own style.
  if (id !== null && !docThemeById(id)) return;
  applyDocTheme(document, id);
  noteAuthored(document.head.querySelectorAll(`style[${DOC_THEME_ATTR}]`));
}
