// What people report of the program, as the makers read it.

export interface SupportRoutes {
  /** `replyTo` is where the answer will go. */
  'POST /teammate/reports': { body: TeammateReport; answer: { replyTo: string } };
}

export interface BugReport {
  publicId: string;
  status: BugStatus;
  product: 'lumivex' | 'tiravel';
  surface: ReportSurface;
  description: string;
  /** Where the answer goes. */
  replyTo: string;
  createdAt: string;
  consoleLog?: string;
  /** Its picture lies beside the list, in a file of this name. */
  screenshot?: string;
  /** Of one that comes from the teammate. */
  metadata?: ReportMetadata;
}

export type BugStatus = 'open' | 'triaged' | 'closed' | 'wont-fix';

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
