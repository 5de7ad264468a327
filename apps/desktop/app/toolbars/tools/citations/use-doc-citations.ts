// The sources of the open document, as its panel edits them.
import { useEffect, useState } from 'react';
import type { CitationChange } from '#shared/documents/tool-commands.ts';
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import { guardAiCall } from '../../../core/ai/ai-gate.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { ask } from '../../../core/service/ask.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { onDocUi } from '../../../editor/reports/frame-reports.ts';
import type { DeskPage } from '../../../editor/shell-frame/desk-page.ts';
import { bibliographyHtml } from './bibliography.ts';
import { inTextForm } from './in-text.ts';
import { type CitationSource, type CitationStyle, MOST_SOURCES, readSources } from './sources.ts';

const STYLES: readonly CitationStyle[] = ['apa', 'mla', 'chicago'];
const LOOKUP_TIMEOUT_MS = 20_000;
const log = createLogger('citations');

type Report = NonNullable<DocUiMessage['citations']>;

export interface DocCitations {
  sources: CitationSource[];
  style: CitationStyle;
  cited: ReadonlySet<string>;
  hasBibliography: boolean;
  /** A copy that is being edited. */
  edited: CitationSource | null;
  edit(source: CitationSource | null): void;
  lookup: string;
  setLookup(text: string): void;
  isBusy: boolean;
  save(): void;
  remove(id: string): void;
  setStyle(style: CitationStyle): void;
  fill(): Promise<void>;
  cite(source: CitationSource, place: string): void;
  insertBibliography(): void;
}

/** `send` reaches the page for which the panel was opened; a late answer lands nowhere else. */
export function useDocCitations(
  page: DeskPage,
  first: Report | undefined,
  send: DeskPage['act'],
): DocCitations {
  const { t } = useTranslation();
  const [report, setReport] = useState(first);
  const [edited, edit] = useState<CitationSource | null>(null);
  const [lookup, setLookup] = useState('');
  const [isBusy, setBusy] = useState(false);
  useEffect(() => {
    const end = onDocUi(({ citations }) => citations && setReport(citations));
    if (!first) send('docCitations');
    return end;
  }, [first, send]);

  const sources = readSources(report?.sources);
  const style = STYLES.find((each) => each === report?.style) ?? 'apa';
  const cited = new Set(report?.cited);

  /** A list from long ago doesn't know what somebody has changed in it by hand: it is told before anything is written anew. */
  const tellListed = () => {
    if (!report?.bibliography) return;
    const lists = STYLES.map((each) => bibliographyHtml(sources, each, t(`citations.heading.${each}`)));
    send('docListedWorks', JSON.stringify(lists));
  };
  const write = (next: readonly CitationSource[], nextStyle = style) => {
    const formsOf = (all: readonly CitationSource[], inStyle: CitationStyle) =>
      Object.fromEntries(all.map((source) => [source.id, inTextForm(source, inStyle)]));
    const change: CitationChange = {
      sources: JSON.stringify(next),
      style: nextStyle,
      forms: formsOf(next, nextStyle),
      was: formsOf(sources, style),
    };
    tellListed();
    send('docSetCitations', JSON.stringify(change));
  };
  const save = () => {
    const title = edited?.title.trim();
    if (!edited || !title) return;
    const isKnown = sources.some(({ id }) => id === edited.id);
    if (!isKnown && sources.length >= MOST_SOURCES) {
      showToast(t('citations.full', { count: MOST_SOURCES }), { kind: 'error' });
      return;
    }
    const authors = edited.authors.filter(({ first, last }) => first.trim() || last.trim());
    const kept = { ...edited, title, authors };
    write(isKnown ? sources.map((each) => (each.id === kept.id ? kept : each)) : [...sources, kept]);
    edit(null);
  };
  const fill = async () => {
    const query = lookup.trim();
    if (!edited || !query || guardAiCall('doc.cite-lookup', () => void fill())) return;
    setBusy(true);
    try {
      const found = await ask(
        'POST /ai/doc-tools/cite-lookup',
        {},
        { body: { query }, timeoutMs: LOOKUP_TIMEOUT_MS },
      );
      edit((now) => {
        if (now?.id !== edited.id) return now;
        const [read] = readSources(
          JSON.stringify([{ ...now, ...found, id: now.id, title: found.title || now.title || query }]),
        );
        return read ? { ...read, authors: read.authors.length ? read.authors : now.authors } : now;
      });
    } catch (error) {
      log.warn('[cite-lookup] failed', statusOf(error));
      showToast(t('citations.lookupFailed'), { kind: 'error' });
    } finally {
      setBusy(false);
    }
  };
  return {
    sources,
    style,
    cited,
    edited,
    edit,
    lookup,
    setLookup,
    isBusy,
    save,
    fill,
    hasBibliography: report?.bibliography ?? false,
    remove: (id) => write(sources.filter((source) => source.id !== id)),
    setStyle: (next) => write(sources, next),
    cite: (source, at) =>
      send('docCite', JSON.stringify({ id: source.id, form: inTextForm(source, style), at: at.trim() })),
    insertBibliography() {
      // The text may only cite what has been taken off the list since.
      const inText = sources.filter(({ id }) => cited.has(id));
      const chosen = inText.length ? inText : sources;
      if (!chosen.length || !page.canEdit) return;
      tellListed();
      send('insertGeneratedBlock', bibliographyHtml(chosen, style, t(`citations.heading.${style}`)));
      setReport((now) => now && { ...now, bibliography: true });
    },
  };
}
