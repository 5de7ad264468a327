// What a ticket says in a line, and where it leads.
import type { TicketRecord } from '#shared/service/admin/tickets.ts';
import { pageLink, workspaceLink } from './page-links.ts';

/**
 * Turns a ticket record into a line of text, a link to its source, the sender's email and a link
 * to that person's account, without asking the server. The account link builds on the email, so
 * where there is no usable email there is no account link either.
 */
type Facts = Pick<TicketRecord, 'kind' | 'metadata' | 'sourceType'>;
type Source = Pick<TicketRecord, 'sourceType' | 'sourceId' | 'sourceDetail'>;

export function summaryFor({ kind, metadata = {}, sourceType }: Facts): string {
  // These defaults stand in for undefined only, not for null. Without metadata a page report reads
  // '1 open · last: —'; with 3 open reports, 'spam' as the last reason and `held` set it reads '3
  // open · last: spam · held'.
  const { url, reason, subject, openReports = 1, lastReason = '—', held, surface = 'ai', reasons } = metadata;
  switch (kind) {
    case 'BUG':
      return url || '(bug)';
    case 'COMMENT_REPORT':
      return reason ? `reason: ${reason}` : '(report)';
    case 'SUPPORT':
      return subject || '(support)';
    case 'PAGE_REPORT':
      return `${openReports} open · last: ${lastReason}${held ? ' · held' : ''}`;
    case 'AI_OUTPUT_REPORT':
      return `${surface} · ${reason ?? '—'}`;
    case 'MODERATION_FLAG':
      // An empty list of reasons joins to an empty text, which `??` would let through; `||` turns
      // it into the dash.
      return `${sourceType.toLowerCase()} · ${reasons?.join(', ') || '—'}`;
    default:
      return '—';
  }
}

/** Null where nothing can be opened. */
export function deepLinkFor({ sourceType, sourceId, sourceDetail }: Source): string | null {
  // `own` is what remains of the detail. For a page the detail is the page itself, so its path and
  // folder are in `own`; a comment has them under `page`, a reported comment under `comment.page`.
  const { publicId, slug, page, comment, ...own } = sourceDetail ?? {};
  const slugOf = (one: typeof page) => one?.folder?.workspace?.slug;
  switch (sourceType) {
    case 'Bug':
      return publicId ? `/support/bugs/${publicId}` : null;
    case 'SupportTicket':
      return publicId ? `/support/${publicId}` : null;
    case 'Workspace':
      return workspaceLink(slug);
    case 'Page':
      return pageLink(slugOf(own), own.filePath);
    case 'Comment':
      return pageLink(slugOf(page), page?.filePath, sourceId);
    case 'CommentReport':
      return comment?.id ? pageLink(slugOf(comment.page), comment.page?.filePath, comment.id) : null;
    default:
      return null;
  }
}

/** The address of whoever is behind it. */
export function ticketAccountEmail({ sourceType, sourceDetail }: Source): string | null {
  const emails: Record<string, string | undefined> = {
    SupportTicket: sourceDetail?.email,
    Bug: sourceDetail?.reporterEmail,
    CommentReport: sourceDetail?.reporter?.email,
  };
  // `Object.hasOwn` keeps a source type such as 'constructor' from finding what every object
  // inherits.
  const email = (Object.hasOwn(emails, sourceType) && emails[sourceType]?.trim()) || '';
  return email.includes('@') ? email : null;
}

/** Null also for an address that was only typed: it may be somebody else's. */
export function accountManagementLink(ticket: Source & Pick<TicketRecord, 'publicId'>): string | null {
  const email = ticketAccountEmail(ticket);
  // Only an explicit false stops here; a detail that says nothing about verification still gets
  // its link.
  if (!email || ticket.sourceDetail?.replyToVerified === false) return null;
  const reasonKind = ticket.sourceType === 'CommentReport' ? 'content_moderation' : 'support_ticket';
  const query = new URLSearchParams({ email, reasonKind, reasonDetails: ticket.publicId });
  return `/sys-admin/account-management?${query}`;
}
