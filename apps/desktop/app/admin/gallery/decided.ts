import type { ReviewAnswer, ReviewDecision, ReviewStatus } from '#shared/service/admin/gallery.ts';

export interface Review extends ReviewAnswer {
  /** Of the pages that it has. */
  status: ReviewStatus;
}

/** Without the page, which counts among the others now. A list that hasn't it any more stays as it is. */
export function afterDecision(review: Review, decided: string, decision: ReviewDecision): Review {
  const { status, items, counts } = review;
  const others = items.filter(({ pageId }) => pageId !== decided);
  if (others.length === items.length) return review;
  const now = decision === 'approve' ? 'APPROVED' : 'KEPT_HIDDEN';
  const left = { ...counts, [status]: Math.max(0, (counts[status] ?? 1) - 1) };
  return { status, items: others, counts: { ...left, [now]: (left[now] ?? 0) + 1 } };
}
