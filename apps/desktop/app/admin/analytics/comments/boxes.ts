// What becomes of comment boxes that were opened.
import type { CommentStats, CommentUse } from '#shared/service/admin/analytics/comments.ts';
import { plural } from '../sheet/numbers.ts';

type Ui = Partial<CommentUse> | null | undefined;
type WidgetRow = CommentUse['widget'][number];

const sumOf = (rows: readonly WidgetRow[]): number => rows.reduce((sum, { events }) => sum + events, 0);

export interface DraftStats {
  opened: number;
  abandoned: number;
  /** The most frequent way first. */
  byVia: { via: string; count: number }[];
}

export function draftStats(ui: Ui, scope: string): DraftStats {
  const rows = (ui?.widget ?? []).filter((row) => row.scope === scope);
  const abandoned = rows.filter(({ action }) => action === 'draft_abandoned');
  const ways = Map.groupBy(abandoned, ({ via = '' }) => via);
  return {
    opened: sumOf(rows.filter(({ action }) => action === 'composer_open')),
    abandoned: sumOf(abandoned),
    byVia: [...ways].map(([via, those]) => ({ via, count: sumOf(those) })).sort((a, b) => b.count - a.count),
  };
}

export interface PublishedFunnel {
  opens: number;
  boxSignedIn: number;
  boxSignedOut: number;
  posted: number;
}

export function publishedFunnel(ui: Ui, posted: number): PublishedFunnel {
  const rows = (ui?.widget ?? []).filter(({ scope }) => scope === 'PUBLISHED');
  const boxes = rows.filter(({ action }) => action === 'composer_open');
  return {
    opens: sumOf(rows.filter(({ action }) => action === 'open')),
    boxSignedIn: sumOf(boxes.filter(({ signedIn }) => signedIn === true)),
    boxSignedOut: sumOf(boxes.filter(({ signedIn }) => signedIn !== true)),
    posted,
  };
}

/** "12 threads · 1 reply — gone from every count above" */
export function deletionsNote(deletes: CommentStats['deletes']): string {
  const countOf = (isReply: boolean): number =>
    deletes.reduce((sum, row) => (row.isReply === isReply ? sum + row.count : sum), 0);
  const [threads, replies] = [countOf(false), countOf(true)];
  const gone = 'gone from every count above';
  if (threads + replies === 0) return gone;
  return `${plural(threads, 'thread', 'threads')} · ${plural(replies, 'reply', 'replies')} — ${gone}`;
}
