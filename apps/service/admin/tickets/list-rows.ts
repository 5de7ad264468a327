// The rows of the staff's tables about reports.
import type { ModerationRow, SupportRow } from '#shared/service/admin/reports.ts';
import { TICKET_STATES, type TicketState } from '#shared/service/admin/tickets.ts';
import type { KeptTickets } from '../../support/kept-tickets.ts';
import type { Report } from './all-reports.ts';

/**
 * Must keep the order of TICKET_STATES, because a status is carried over by its position.
 */
const SUPPORT_STATUSES: readonly SupportRow['status'][] = ['open', 'waiting', 'resolved', 'closed'];

/** None for what support has nothing to do with. */
export function supportRow({ ticket }: Report, tickets: KeptTickets): SupportRow[] {
  const { publicId, status, kind, createdAt, metadata, sourceDetail } = ticket;
  const facts = { publicId, status: SUPPORT_STATUSES[TICKET_STATES.indexOf(status)]!, createdAt };
  if (kind === 'SUPPORT') {
    // Category and subject are looked up in the kept ticket. If that isn't found, the row still
    // appears, with both empty.
    const { category = '', subject = '' } = tickets.find(publicId) ?? {};
    // A question whose owner is unknown has an empty address, which becomes null here.
    return [{ ...facts, category, subject, from: sourceDetail?.email || null }];
  }
  const comment = sourceDetail?.comment;
  // Of the other kinds, only a reported comment with its details gets a row.
  if (kind !== 'COMMENT_REPORT' || !comment) return [];
  const { filePath: pageFilePath, folder } = comment.page ?? {};
  return [
    {
      ...facts,
      category: 'comment',
      subject: metadata?.reason ?? '',
      from: sourceDetail.reporter?.email ?? null,
      workspace: folder?.workspace ?? {},
      comment: { ...(comment.id && { id: comment.id }), ...(pageFilePath && { pageFilePath }) },
    },
  ];
}

/** Workspaces, pages and comments that somebody, or the service itself, wants looked at. */
export function moderationRows(reports: readonly Report[], status?: TicketState): ModerationRow[] {
  // Each report gives one row or none, and the order of the reports is kept.
  return reports.flatMap(({ ticket }): ModerationRow[] => {
    const { sourceType, sourceId, sourceDetail, metadata = {}, publicId, createdAt } = ticket;
    if (status && ticket.status !== status) return [];
    // The first that says something wins: all reasons joined, then the last one, then the single
    // one. An empty list of reasons joins to an empty text and so falls through.
    const why = metadata.reasons?.join(', ') || metadata.lastReason || metadata.reason || '';
    const facts = { publicId, status: ticket.status, why, createdAt };
    // The page is found under the comment, under page, or is the detail itself, as with reports of
    // a page.
    const page = sourceDetail?.comment?.page ?? sourceDetail?.page ?? sourceDetail;
    const { filePath, folder } = page ?? {};
    const workspaceSlug = folder?.workspace?.slug;
    // What isn't known is left out of the row altogether instead of standing there as undefined.
    const place = { ...(workspaceSlug && { workspaceSlug }) };
    switch (sourceType) {
      case 'Workspace':
        return [{ ...facts, type: 'workspace', ...(sourceDetail?.slug && { slug: sourceDetail.slug }) }];
      case 'Page':
        return [{ ...facts, type: 'page', ...place, ...(filePath && { filePath }) }];
      case 'Comment':
      case 'CommentReport': {
        // Without details of the comment, the id of the source stands in.
        const id = sourceDetail?.comment?.id ?? sourceId;
        return [{ ...facts, type: 'comment', id, ...place, ...(filePath && { pageFilePath: filePath }) }];
      }
      // Bugs, questions to support and answers of the AI end here without a row.
      default:
        return [];
    }
  });
}
