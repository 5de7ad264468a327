// The staff's tables of what people have reported.
import type { SupportTicket } from '../support.ts';
import type { TicketState } from './tickets.ts';

/** A question to support, or a comment that somebody has reported. */
export interface SupportRow {
  publicId: string;
  status: SupportTicket['status'];
  category: string;
  subject: string;
  createdAt: string;
  /** The address of whoever wrote it. */
  from: string | null;
  workspace?: { slug?: string };
  comment?: { id?: string; workspaceSlug?: string; pageFilePath?: string };
}

interface Moderated {
  /** Of the ticket about it. */
  publicId: string;
  status: TicketState;
  why: string;
  createdAt: string;
}

/** What is to be looked at, with what leads to it. */
export type ModerationRow = Moderated &
  (
    | { type: 'workspace'; slug?: string }
    | { type: 'page'; workspaceSlug?: string; filePath?: string }
    | { type: 'comment'; id: string; workspaceSlug?: string; pageFilePath?: string }
  );
