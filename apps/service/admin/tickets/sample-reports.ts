// Reports that nobody can send from the program yet, and what a hosted service finds by itself: one of each kind.
import type { ReportedPage, TicketRecord } from '#shared/service/admin/tickets.ts';

const HOUR_MS = 3600_000;

/** Their pages are named by the workspace's id, as it may have another address by now. */
export interface SampleReport extends Omit<TicketRecord, 'status' | 'product' | 'createdAt' | 'sourceDetail'> {
  /**
   * How long before `since` the report is dated: 3 puts it 10,800,000 ms earlier.
   */
  hours: number;
  workspaceId: string;
  /**
   * The path inside the workspace, without its address, which sampleReports puts in front. The
   * samples about a workspace or a chat message have none.
   */
  filePath?: string;
  /**
   * The id of the reported comment, needed only where `sourceType` is CommentReport.
   */
  comment?: string;
}

const SAMPLES: readonly SampleReport[] = [
  {
    publicId: 'REP-4C19A0',
    kind: 'COMMENT_REPORT',
    hours: 3,
    metadata: { reason: 'Advertising' },
    text: 'Somebody sells tickets under our opening hours.',
    sourceType: 'CommentReport',
    sourceId: 'cr-4c19a0',
    workspaceId: 'ws-harbour',
    filePath: 'Spring fair/Opening hours/index.html',
    comment: 'c-4c19a0',
  },
  {
    publicId: 'REP-82E7F3',
    kind: 'MODERATION_FLAG',
    hours: 9,
    metadata: { reasons: ['links', 'new account'] },
    sourceType: 'Comment',
    sourceId: 'c-82e7f3',
    workspaceId: 'ws-harbour',
    filePath: 'Open day/index.html',
  },
  {
    publicId: 'REP-B05D6E',
    kind: 'MODERATION_FLAG',
    hours: 26,
    metadata: { reasons: ['asks for card details'] },
    sourceType: 'Page',
    sourceId: 'p-b05d6e',
    workspaceId: 'ws-dana',
    filePath: 'For everybody/Learn to swim/index.html',
  },
  {
    publicId: 'REP-17FA92',
    kind: 'MODERATION_FLAG',
    hours: 50,
    metadata: { reasons: ['name of a company'] },
    sourceType: 'Workspace',
    sourceId: 'ws-chiara',
    workspaceId: 'ws-chiara',
  },
  {
    publicId: 'REP-6D3B08',
    kind: 'PAGE_REPORT',
    hours: 30,
    metadata: { openReports: 3, lastReason: 'Misleading', held: true },
    text: 'The prices aren’t those at the door.',
    sourceType: 'Page',
    sourceId: 'p-6d3b08',
    workspaceId: 'ws-chiara',
    filePath: 'For everybody/The price list/index.html',
  },
  {
    publicId: 'REP-E9421C',
    kind: 'AI_OUTPUT_REPORT',
    hours: 72,
    metadata: { surface: 'chat', reason: 'Wrong facts' },
    sourceType: 'ChatMessage',
    sourceId: 'm-e9421c',
    workspaceId: 'ws-ben',
  },
];

/** `slugOf` answers the address of a workspace, or nothing when it is gone. `since` is when the service began. */
export function sampleReports(
  slugOf: (id: string) => string | undefined,
  since: number,
): Omit<TicketRecord, 'status'>[] {
  // The four fields taken out here serve to work out the others. Whatever stays in `ticket` is
  // handed on as it is, so a new helper field must be taken out here too or it ends up in the
  // record.
  return SAMPLES.map(({ hours, workspaceId, filePath, comment, ...ticket }) => {
    const slug = slugOf(workspaceId);
    // Built for each sample, also where the address or the path is undefined. Such a page doesn't
    // get into the result: without an address the detail becomes null, and the samples without a
    // path have a source type that doesn't use `page`.
    const page: ReportedPage = { filePath: `${slug}/${filePath}`, folder: { workspace: { slug: slug! } } };
    // Looked up by `sourceType`. ChatMessage has no entry, so that report gets null as its detail.
    const details: Record<string, TicketRecord['sourceDetail']> = {
      Workspace: { slug: slug! },
      Page: page,
      Comment: { page },
      CommentReport: { comment: { id: comment!, page }, reporter: { email: 'chiara@lumivex.test' } },
    };
    const createdAt = new Date(since - hours * HOUR_MS).toISOString();
    const sourceDetail = (slug && details[ticket.sourceType]) || null;
    // The status is left out, as the return type says, and has to be added by the caller.
    return { ...ticket, product: 'lumivex', createdAt, sourceDetail };
  });
}
