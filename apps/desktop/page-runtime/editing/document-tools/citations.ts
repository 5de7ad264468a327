/** The sources of a document, the style in which they are cited, and which of them are. */
import type { CitationSettings } from '#shared/documents/tool-commands.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { documentRoot } from '../session/document-places.ts';
import type { ToolbarCommand } from '../toolbar/dispatcher.ts';
import { setAttrs } from './attribute-changes.ts';

/** On the root of a document. */
export const CITE_SOURCES_ATTR = 'data-lx-cite-sources';
export const CITE_STYLE_ATTR = 'data-lx-cite-style';

export const CITATION_COMMANDS: Readonly<Record<string, ToolbarCommand>> = {
  docCitations: ({ value }) => report(value === 'open'),
  docSetCitations({ value = '' }) {
    const root = documentRoot();
    const { sources, style } = JSON.parse(value) as Partial<CitationSettings>;
    if (!root || blockedByReadOnly()) return;
    setAttrs(
      [
        [root, CITE_SOURCES_ATTR, holdsSources(sources) ? sources : null],
        [root, CITE_STYLE_ATTR, style || null],
      ],
      'Citations',
    );
    report(false);
  },
};

/** Tells the shell about the document's citations, and whether their panel should open. */
export function report(open: boolean): void {
  const root = documentRoot();
  if (!root) return;
  const ids = [...root.querySelectorAll('[data-lx-cite]')].map((mark) => mark.getAttribute('data-lx-cite')!);
  postToHost('doc:ui', {
    ...(open ? { open: 'citations' as const } : {}),
    citations: {
      sources: root.getAttribute(CITE_SOURCES_ATTR) ?? '[]',
      style: root.getAttribute(CITE_STYLE_ATTR) ?? '',
      cited: [...new Set(ids.filter(Boolean))],
      bibliography: root.querySelector('[data-lx-bibliography]') !== null,
    },
  });
}

function holdsSources(sources: string | undefined): sources is string {
  const list: unknown = JSON.parse(sources ?? '[]');
  if (!Array.isArray(list)) throw new Error('the sources are no list');
  return list.length > 0;
}
