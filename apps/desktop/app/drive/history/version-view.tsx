// One page at one version: as it was, what that version changed, what has changed since, and the source's lines.

import { Clock, Code, FileText, GitCompare } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { collapseContext, computeDiff } from './line-diff.ts';
import { EmptyState, LegendDot, StepButton } from './version-pieces.tsx';
import { buildSummary } from './version-words.ts';
import { comparePages } from './visual-diff.ts';

export interface VersionTexts {
  page: string;
  /** Null: there is no earlier version of the page. */
  earlier: string | null;
  /** The page of now; null when that is this version. */
  now: string | null;
}

interface VersionViewProps {
  path: string;
  /** Null while it is on its way. */
  texts: VersionTexts | 'failed' | null;
  /** The folder has an earlier version, if not of this page. */
  hasEarlier: boolean;
}

type View = 'page' | 'changes' | 'now' | 'lines';

const VIEWS = [
  ['page', FileText, 'versionHistory.viewPage', 'versionHistory.viewPageTip'],
  ['changes', GitCompare, 'versionHistory.viewChanges', 'versionHistory.viewChangesTip'],
  ['now', Clock, 'versionHistory.viewNow', 'versionHistory.viewNowTip'],
  ['lines', Code, 'versionHistory.viewLines', 'versionHistory.viewLinesTip'],
] as const;

const LEGEND = [
  ['#B7791F', 'versionHistory.legendReworded'],
  ['#3B6FC4', 'versionHistory.legendRestyled'],
  ['#22703F', 'versionHistory.legendAdded'],
  ['#B3291F', 'versionHistory.legendRemoved'],
] as const;

export function VersionView({ path, texts, hasEarlier }: VersionViewProps): ReactNode {
  const { t } = useTranslation();
  const [wanted, setView] = useState<View>('changes');
  const frame = useRef<HTMLIFrameElement>(null);
  const shown = useRef(-1);
  const loaded = texts === 'failed' ? null : texts;
  const view = wanted === 'now' && loaded?.now === null ? 'changes' : wanted;
  const compared = useMemo(() => {
    if (!loaded) return null;
    return view === 'now' && loaded.now !== null
      ? comparePages(loaded.page, loaded.now)
      : comparePages(loaded.earlier, loaded.page);
  }, [loaded, view]);
  const summary = buildSummary(compared?.diff ?? null, t, hasEarlier);

  const step = (by: 1 | -1): void => {
    const marked = [...(frame.current?.contentDocument?.querySelectorAll('[data-vh-change]') ?? [])];
    if (!marked.length) return;
    shown.current = (Math.max(shown.current, by > 0 ? -1 : 0) + by + marked.length) % marked.length;
    marked[shown.current]!.scrollIntoView({ block: 'center' });
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: each comparison is read from its start
  useEffect(() => {
    shown.current = -1;
  }, [compared]);

  if (texts === 'failed') return <EmptyState title={t('versionHistory.pageGone')} />;
  return (
    <div className="vh-view">
      <div className="vh-view-bar">
        <Segments<View>
          name={t('drive.viewAs')}
          options={VIEWS.filter(([id]) => id !== 'now' || loaded?.now !== null).map(
            ([id, Icon, label, tip]) => ({ id, Icon, label: t(label), tip: t(tip) }),
          )}
          chosen={view}
          onChoose={setView}
        />
        <p className="vh-summary" aria-live="polite">
          {summary.text}
          {summary.chips.map((chip) => (
            <span key={chip}>{chip}</span>
          ))}
        </p>
      </div>
      {!loaded || !compared ? (
        <Skeleton w="100%" h={320} />
      ) : view === 'lines' ? (
        <Lines older={loaded.earlier ?? ''} newer={loaded.page} />
      ) : (
        <iframe
          ref={frame}
          className="vh-page"
          title={t('versionHistory.viewPageTip')}
          sandbox="allow-same-origin"
          srcDoc={standingAt(path, view === 'page' ? loaded.page : compared.annotated)}
        />
      )}
      {(view === 'changes' || view === 'now') && Boolean(compared?.diff.changes.length) && (
        <div className="vh-view-foot">
          {LEGEND.map(([colour, label]) => (
            <LegendDot key={label} colour={colour} label={t(label)} />
          ))}
          <span className="vh-steps">
            <StepButton isUp label={t('versionHistory.previousChange')} onClick={() => step(-1)} />
            <StepButton label={t('versionHistory.nextChange')} onClick={() => step(1)} />
          </span>
        </div>
      )}
    </div>
  );
}

/** The page's text with its pictures and styles found from where the page lies. Its links lead nowhere. */
export function standingAt(path: string, html: string): string {
  const base = `<base href="${escapeHtml(apiResourceUrl(fileSrcUrl(path)))}" target="_blank">`;
  const start = /^\s*<!doctype[^>]*>/i.exec(html)?.[0] ?? '';
  return start + base + html.slice(start.length);
}

function Lines({ older, newer }: { older: string; newer: string }): ReactNode {
  const { t } = useTranslation();
  const lines = useMemo(() => collapseContext(computeDiff(older, newer)), [older, newer]);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by keyboard
    <pre className="vh-lines" tabIndex={0}>
      {lines.map((line, place) => (
        <div key={place} data-line={line.type}>
          {line.type === 'gap' ? t('versionHistory.gap', { count: line.count }) : line.line || ' '}
        </div>
      ))}
    </pre>
  );
}
