// Where the rows of the support and the moderation section lead.
import type { ModerationRow, SupportRow } from '#shared/service/admin/reports.ts';
import { pageLink, workspaceLink } from './page-links.ts';

/** Of a row about a comment; null for any other. */
export function commentDeepLink({
  comment,
  workspace,
}: Pick<SupportRow, 'comment' | 'workspace'>): string | null {
  const slug = comment?.workspaceSlug ?? workspace?.slug;
  return comment?.id ? pageLink(slug, comment.pageFilePath, comment.id) : null;
}

export function moderationLink(row: ModerationRow): string | null {
  if (row.type === 'workspace') return workspaceLink(row.slug);
  if (row.type === 'page') return pageLink(row.workspaceSlug, row.filePath);
  return pageLink(row.workspaceSlug, row.pageFilePath, row.id);
}
