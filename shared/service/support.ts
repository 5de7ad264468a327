// Getting help: what people write to support, and what they report of the program, as the makers read it.

export interface SupportRoutes {
  /** `replyTo` is where the answer will go. */
  'POST /teammate/reports': { body: TeammateReport; answer: { replyTo: string } };
}

/** A ticket is its owner's and the staff's. */
export interface TicketRoutes {
  'GET /support/tickets': { answer: { items: SupportTicket[] } };
  'POST /support/tickets': { body: NewTicket; answer: { publicId: string } };
  'GET /support/tickets/:ticket': { answer: SupportTicket };
  'POST /support/tickets/:ticket/messages': {
    /** Files as data addresses. */
    body: { body: string; attachments: string[]; id?: string };
    answer: unknown;
  };
  'POST /support/tickets/:ticket/reopen': { body: { reason: string }; answer: unknown };
  'POST /support/tickets/:ticket/resolve': { answer: unknown };
  /** Files are loaded by the page's own elements, with the person's cookie. */
  'GET /support/tickets/:ticket/screenshot/:index': { answer: Blob };
  'GET /support/tickets/:ticket/message/:message/attachment/:index': { answer: Blob };
}

/** Whoever is signed in reports; only the staff reads. */
export interface BugRoutes {
  'POST /support/bugs': { body: FiledBug; answer: Pick<BugReport, 'publicId' | 'status'> };
  'POST /support/bugs/page-error': { body: FiledPageError; answer: unknown };
  'GET /support/bugs': {
    query: { status?: string; product?: string; surface?: string };
    answer: { items: BugReport[] };
  };
  'GET /support/bugs/:bug': { answer: BugReport };
  'GET /support/bugs/:bug/screenshot': { answer: Blob };
  'PATCH /support/bugs/:bug': { body: { status: BugStatus }; answer: unknown };
}

export interface SupportTicket {
  publicId: string;
  status: TicketStatus;
  category: string;
  subject: string;
  /** Whose it is, for the staff. */
  askedBy?: string;
  createdAt: string;
  updatedAt: string;
  /** What was filed with the ticket itself. */
  screenshotCount?: number;
  attachments?: TicketFile[];
  /** The oldest comes first. */
  messages: TicketMessage[];
}

/** `waiting`: for the person. */
export type TicketStatus = 'open' | 'waiting' | 'resolved' | 'closed';

export interface TicketMessage {
  id: string;
  /** May be empty, next to a file. */
  body: string;
  from: 'person' | 'support';
  createdAt: string;
  attachmentCount?: number;
  attachments?: TicketFile[];
}

/** Without a kind it is a picture. */
export interface TicketFile {
  kind?: TicketFileKind;
}

/** A "file" is a PDF. */
export type TicketFileKind = 'image' | 'video' | 'file';

/** What a ticket takes: the content types of each kind, and the largest file. */
export const TICKET_FILES: Readonly<Record<TicketFileKind, { types: readonly string[]; mostBytes: number }>> = {
  image: { types: ['image/png', 'image/jpeg', 'image/webp'], mostBytes: 3 * 1024 * 1024 },
  video: { types: ['video/mp4', 'video/webm', 'video/quicktime'], mostBytes: 25 * 1024 * 1024 },
  file: { types: ['application/pdf'], mostBytes: 15 * 1024 * 1024 },
};

/** Of a new ticket, and of each reply. */
export const MAX_SCREENSHOTS = 5;

export const TICKET_CATEGORIES = ['account', 'writing', 'files', 'publishing', 'vyr', 'other'] as const;

export function ticketFileKind(type: string): TicketFileKind | null {
  const kinds = Object.keys(TICKET_FILES) as TicketFileKind[];
  return kinds.find((kind) => TICKET_FILES[kind].types.includes(type)) ?? null;
}

export interface NewTicket {
  /** With one, a ticket that is sent once more is there once. So it is with a message. */
  id?: string;
  category: string;
  subject: string;
  description: string;
  /** Support may look into the account. */
  accessConsent: boolean;
  url: string;
  userAgent: string;
  /** Pictures as data addresses. */
  screenshots: string[];
  diagnostics: TicketDiagnostics;
}

/** What can't be known stays out. */
export interface TicketDiagnostics {
  userAgent?: string;
  appVersion?: string;
  url?: string;
  viewport?: string;
  dpr?: number;
  locale?: string;
  online?: boolean;
  consoleTail?: string;
}

export interface FiledBug {
  url: string;
  description: string;
  accessConsent: boolean;
  userAgent: string;
  consoleLog?: string;
  screenshotDataUrl?: string;
}

/** Of a page that the person is working on. */
export interface FiledPageError {
  url: string;
  consoleErrors: string[];
  description?: string;
  /** Support may open the page. */
  allowPageAccess: boolean;
  /** Its folder has just been shared with them. */
  sharedWithSupport: boolean;
}

export interface BugReport {
  publicId: string;
  status: BugStatus;
  product: 'lumivex' | 'tiravel';
  surface: ReportSurface;
  description: string;
  /** Where the answer goes. */
  replyTo: string;
  /** The id of whoever was signed in: their address may be another one by now, and this one somebody else's. */
  person?: string;
  createdAt: string;
  consoleLog?: string;
  /** Its picture lies beside the list, in a file of this name. */
  screenshot?: string;
  /** Of one that comes from the teammate. */
  metadata?: ReportMetadata;
  /** The page that it is about. */
  url?: string;
  userAgent?: string;
  accessConsent?: boolean;
  /** Of one that a page's own errors led to. */
  consoleErrors?: string[];
  allowPageAccess?: boolean;
  sharedWithSupport?: boolean;
}

export const BUG_STATUSES = ['open', 'triaged', 'closed', 'wont-fix'] as const;
export type BugStatus = (typeof BUG_STATUSES)[number];

export const REPORT_SURFACES = [
  'mac',
  'windows',
  'linux',
  'summon',
  'browser',
  'iphone',
  'android',
  'landing',
  'link',
] as const;

export type ReportSurface = (typeof REPORT_SURFACES)[number];

export interface ReportMetadata {
  surface: ReportSurface;
  /** The answer goes to the account's own address; otherwise to one that was typed. */
  emailVerified: boolean;
  from?: string;
  facts: Record<string, string | string[]>;
}

/** As the teammate's screens send it. */
export interface TeammateReport {
  surface: ReportSurface;
  kind: string;
  text?: string;
  /** Which screen led here. */
  from?: string;
  /** Typed, where none is known. */
  email?: string;
  facts: object;
  log?: string;
  /** A PNG or JPEG as a data address. */
  screenshot?: string;
  /** People don't see this field: whoever fills it in is a program. */
  website?: string;
}

/** Of the picture itself, and of the log. */
export const REPORT_SIZES = { screenshotBytes: 4 * 1024 * 1024, logChars: 30_000, textChars: 5000 } as const;
