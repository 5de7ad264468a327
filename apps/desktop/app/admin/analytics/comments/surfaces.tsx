// Where people comment, and what they begin there and give up.
import type { ReactNode } from 'react';
import type {
  CommentScope,
  CommentStats,
  CommentUse,
  SurfaceFigures,
} from '#shared/service/admin/analytics/comments.ts';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { Card } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt, plural } from '../sheet/numbers.ts';
import { rate } from '../sheet/rates.ts';
import { draftStats } from './boxes.ts';
import './comments.css';

const SURFACES: Record<CommentScope, { title: string; color: string }> = {
  EDITOR: { title: 'In the editor', color: SERIES_COLORS[0]! },
  PREVIEW: { title: 'In a preview', color: SERIES_COLORS[1]! },
  PUBLISHED: { title: 'On published pages', color: SERIES_COLORS[2]! },
};

export function Surfaces({ answer, index }: { answer: CommentStats; index: number }): ReactNode {
  const { surfaces, totals, ui } = answer;
  return (
    <Card title="Where people comment" wide index={index}>
      <div className="cm-surfaces">
        {surfaces.map((figures) => (
          <SurfaceCell
            key={figures.surface}
            {...SURFACES[figures.surface]}
            figures={figures}
            total={totals.comments}
            side={<DraftLine ui={ui} scope={figures.surface} since={ui?.since} />}
          />
        ))}
      </div>
    </Card>
  );
}

interface SurfaceCellProps {
  title: string;
  color: string;
  figures: Omit<SurfaceFigures, 'surface'>;
  /** Comments on all surfaces. */
  total: number;
  side?: ReactNode;
}

export function SurfaceCell({ title, color, figures, total, side }: SurfaceCellProps): ReactNode {
  const { comments, threads, people, workspaces } = figures;
  return (
    <section className="cm-surface">
      <h3>
        <i aria-hidden="true" style={{ background: color }} />
        {title}
      </h3>
      <strong>{fmtInt(comments)}</strong>
      <span>
        {rate(comments, total).pct ?? '—'} of comments · {plural(threads, 'thread', 'threads')}
      </span>
      <span>
        {plural(people, 'person', 'people')} · {plural(workspaces, 'workspace', 'workspaces')}
      </span>
      {side}
    </section>
  );
}

const WAYS: Readonly<Record<string, string>> = { left_page: 'left the page', cancel: 'pressed Cancel' };

interface DraftLineProps {
  ui: Partial<CommentUse> | null | undefined;
  scope: string;
  /** Since when drafts are counted; missing where that has only begun. */
  since: string | null | undefined;
}

export function DraftLine({ ui, scope, since }: DraftLineProps): ReactNode {
  const { opened, abandoned, byVia } = draftStats(ui, scope);
  const share = opened > 0 ? ` (${rate(abandoned, opened).pct})` : '';
  const ways = byVia.map(({ via, count }) => {
    const way = Object.hasOwn(WAYS, via) ? labelFor(WAYS, via) : 'closed the box';
    return `${way} ${fmtInt(count)}`;
  });
  return (
    <small>
      Comment boxes opened {fmtInt(opened)} · typed in and abandoned {fmtInt(abandoned)}
      {share}
      {ways.length > 0 && ` — ${ways.join(' · ')}`}
      {!since && ' — tracked from this release on'}
    </small>
  );
}
