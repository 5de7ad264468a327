/** The sources of a document, the style in which they are cited, and which of them are. */
import type { CitationChange, InTextForm } from '#shared/documents/tool-commands.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { documentRoot } from '../session/document-places.ts';
import { changesAsOneStep } from '../session/text-session.ts';
import type { ToolbarCommand } from '../toolbar/dispatcher.ts';
import { type AttributeChange, setAttrs } from './attribute-changes.ts';

/** On the root of a document. */
export const CITE_SOURCES_ATTR = 'data-lx-cite-sources';
export const CITE_STYLE_ATTR = 'data-lx-cite-style';

export const CITATION_COMMANDS: Readonly<Record<string, ToolbarCommand>> = {
  docCitations: ({ value }) => report(value === 'open'),
  docSetCitations({ value = '' }) {
    const root = documentRoot();
    const { sources, style, forms = {} } = JSON.parse(value) as Partial<CitationChange>;
    if (!root || blockedByReadOnly()) return;
    const changes: AttributeChange[] = [
      [root, CITE_SOURCES_ATTR, holdsSources(sources) ? sources : null],
      [root, CITE_STYLE_ATTR, style || null],
    ];
    changesAsOneStep('Citations', () => {
      setAttrs(changes, 'Citations');
      rewriteCitations(forms);
    });
    report(false);
  },
};

export const CITE_ATTR = 'data-lx-cite';
export const CITE_PLACE_ATTR = 'data-lx-cite-at';

/** "12" is one page; "12-14" and "3, 7" are several. */
export function citationText({ pre, sepOne, sepMany, post }: InTextForm, at: string): string {
  return pre + (at ? (/\d\s*[-–,]\s*\d/.test(at) ? sepMany : sepOne) + at : '') + post;
}

/** The source or the style has changed, and the citations in the text follow. */
function rewriteCitations(forms: Record<string, InTextForm>): void {
  const marks = [...(documentRoot()?.querySelectorAll<HTMLElement>(`[${CITE_ATTR}]`) ?? [])].flatMap((mark) => {
    const form = forms[mark.getAttribute(CITE_ATTR)!];
    const text = form && citationText(form, mark.getAttribute(CITE_PLACE_ATTR) ?? '');
    return text && text !== mark.textContent ? [{ mark, text }] : [];
  });
  if (!marks.length) return;
  runDocumentTool((host) => {
    const before = marks.map(({ mark }) => ({ el: mark, before: mark.outerHTML }));
    for (const { mark, text } of marks) mark.textContent = text;
    host.commit(before, 'Citations');
  });
}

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
