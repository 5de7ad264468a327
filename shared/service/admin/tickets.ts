// What people have reported, as the staff have it on their lists: bugs, questions to support, pages, comments and answers
// of the AI are tickets of one kind of record.

export const TICKET_STATES = ['OPEN', 'IN_PROGRESS', 'DONE', 'DISMISSED'] as const;

export type TicketState = (typeof TICKET_STATES)[number];

export interface ReportedPage {
  filePath?: string;
  folder?: { workspace?: { slug?: string } };
}

export interface TicketRecord {
  publicId: string;
  kind: string;
  status: TicketState;
  product: 'lumivex' | 'tiravel';
  createdAt: string;
  /** When the person has written the last time, if not only then. */
  askedAgainAt?: string;
  metadata?: {
    url?: string;
    reason?: string;
    subject?: string;
    openReports?: number;
    lastReason?: string;
    held?: boolean;
    surface?: string;
    reasons?: string[];
  };
  /** What was written. A list has its beginning. */
  text?: string;
  sourceType: string;
  sourceId: string;
  /** What it is about. Null when that is gone. */
  sourceDetail?:
    | (ReportedPage & {
        publicId?: string;
        reporterEmail?: string;
        email?: string;
        slug?: string;
        page?: ReportedPage;
        comment?: { id?: string; page?: ReportedPage };
        reporter?: { email?: string };
        /** Whoever wrote it has shown that the address is theirs. */
        replyToVerified?: boolean;
      })
    | null;
}
