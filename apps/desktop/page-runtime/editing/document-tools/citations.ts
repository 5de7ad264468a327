/** The sources of a document, the style in which they are cited, and which of them are. */
import type { CitationChange, InTextForm } from '#shared/documents/tool-commands.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { onAttributesChanged } from '../../core/hygiene/page-watch.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { documentRoot } from '../session/document-places.ts';
import { pointAt } from '../session/text-offsets.ts';
import { changesAsOneStep } from '../session/text-session.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';
import { type AttributeChange, setAttrs } from './attribute-changes.ts';
import { learnLines } from './bibliography.ts';

/** On the root of a document. */
export const CITE_SOURCES_ATTR = 'data-lx-cite-sources';
export const CITE_STYLE_ATTR = 'data-lx-cite-style';

export const CITATION_COMMANDS: ToolbarCommands = {
  docCitations: ({ value }) => report(value === 'open'),
  docSetCitations({ value = '' }) {
    const root = documentRoot();
    const { sources, style, forms = {}, was } = JSON.parse(value) as Partial<CitationChange>;
    if (!root || blockedByReadOnly()) return;
    const all = withOthers(listOf(sources), sourcesIn(root), was);
    const changes: AttributeChange[] = [
      [root, CITE_SOURCES_ATTR, all.length ? JSON.stringify(all) : null],
      [root, CITE_STYLE_ATTR, style || null],
    ];
    changesAsOneStep('Citations', () => {
      setAttrs(changes, 'Citations');
      rewriteCitations(forms, was ?? {});
    });
    report(false);
  },
  /** Comes before a change of the sources or a new list of works. */
  docListedWorks: ({ value = '' }) => learnLines(JSON.parse(value) as string[]),
};

/** Somebody else may add a source, and an undo take one back: a panel that doesn't know would write its own list over that. */
export function installCitations(): void {
  onAttributesChanged([CITE_SOURCES_ATTR, CITE_STYLE_ATTR], () => report(false));
}

export const CITE_ATTR = 'data-lx-cite';
export const CITE_PLACE_ATTR = 'data-lx-cite-at';

/** "12" is one page; "12-14" and "3, 7" are several. */
export function citationText({ pre, sepOne, sepMany, post }: InTextForm, at: string): string {
  return pre + (at ? (/\d\s*[-–,]\s*\d/.test(at) ? sepMany : sepOne) + at : '') + post;
}

/**
 * The source or the style has changed, and the citations in the text follow. The browser puts into a citation what is typed at
 * its end: that stays, and so does one that somebody has put in their own words.
 */
function rewriteCitations(forms: Record<string, InTextForm>, was: Record<string, InTextForm>): void {
  const marks = [...(documentRoot()?.querySelectorAll<HTMLElement>(`[${CITE_ATTR}]`) ?? [])].flatMap((mark) => {
    const id = mark.getAttribute(CITE_ATTR)!;
    const at = mark.getAttribute(CITE_PLACE_ATTR) ?? '';
    const text = forms[id] && citationText(forms[id], at);
    const old = was[id] ? citationText(was[id], at) : mark.textContent;
    const start = mark.textContent.indexOf(old);
    return text && text !== old && start >= 0 ? [{ mark, start, old, text }] : [];
  });
  if (!marks.length) return;
  runDocumentTool((host) => {
    const before = marks.map(({ mark }) => ({ el: mark, before: mark.outerHTML }));
    for (const { mark, start, old, text } of marks) replaceWords(mark, start, old.length, text);
    host.commit(before, 'Citations');
  });
}

function replaceWords(mark: Element, start: number, length: number, text: string): void {
  const [from, to] = [pointAt(mark, start), pointAt(mark, start + length)];
  if (from.node === to.node && from.node instanceof Text) {
    from.node.replaceData(from.offset, length, text);
    return;
  }
  const words = document.createRange();
  words.setStart(from.node, from.offset);
  words.setEnd(to.node, to.offset);
  words.deleteContents();
  words.insertNode(new Text(text));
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

type Source = { id?: unknown } | null;

/** The sources that the person left, and those that somebody else has added since the person's list was read. */
function withOthers(
  chosen: readonly Source[],
  there: readonly Source[],
  read: Record<string, InTextForm> | undefined,
): readonly Source[] {
  if (!read) return chosen;
  const known = new Set<unknown>([...Object.keys(read), ...chosen.map((source) => source?.id)]);
  return [...chosen, ...there.filter((source) => source?.id && !known.has(source.id))];
}

/** Whoever made the page may have left anything there: the panel shows none then, and the person begins a list. */
function sourcesIn(root: Element): Source[] {
  try {
    return listOf(root.getAttribute(CITE_SOURCES_ATTR));
  } catch {
    return [];
  }
}

function listOf(sources: string | null | undefined): Source[] {
  const list: unknown = JSON.parse(sources || '[]');
  if (!Array.isArray(list)) throw new Error('the sources are no list');
  return list;
}
