// What went wrong in a generated page, reduced to a short list: equal reports are one entry with a count. The notice
// about page errors, the AI that mends them and the summary of a page's issues read it.

/** As the shell collects them. A page can report anything, so any field may be missing or of another type. */
export interface ClientErrorReport {
  kind?: unknown;
  message?: unknown;
  source?: unknown;
  line?: unknown;
  col?: unknown;
  method?: unknown;
  status?: unknown;
  count?: unknown;
}

/** In the order in which their first reports arrived. */
export type ClientErrorDigest = ClientErrorEntry[];

export type ClientErrorKind = 'error' | 'unhandledrejection' | 'resource' | 'network' | 'broken-link';

export interface ClientErrorEntry {
  kind: ClientErrorKind;
  message: string;
  count: number;
  source?: string;
  line?: number;
  col?: number;
  method?: string;
  status?: number;
}

export const VALID_KINDS: ReadonlySet<unknown> = new Set<ClientErrorKind>([
  'error',
  'unhandledrejection',
  'resource',
  'network',
  'broken-link',
]);
export const MAX_MESSAGE_LEN = 300;
export const MAX_SOURCE_LEN = 200;
export const MAX_CLIENT_ERRORS = 50;

/** Browsers say this when a page lays itself out in two steps. Nothing is wrong with the page. */
export const BENIGN_BROWSER_NOTICE_RE_SRC = '^(?:Uncaught Error: )?ResizeObserver loop ';

export function buildClientErrorDigest(reports: unknown): ClientErrorDigest {
  const entries = new Map<string, ClientErrorEntry>();
  for (const report of (Array.isArray(reports) ? reports : []) as (ClientErrorReport | null)[]) {
    if (!report || !VALID_KINDS.has(report.kind) || isOfTheBrowser(report)) continue;
    const kind = report.kind as ClientErrorKind;
    const message = clean(report.message, MAX_MESSAGE_LEN);
    if (!message) continue;
    const source = clean(report.source, MAX_SOURCE_LEN);
    const signature = `${kind}|${message.slice(0, 80)}|${source}`;
    const count = Math.trunc(numberIn(report.count) ?? 0) > 0 ? Math.trunc(report.count as number) : 1;
    const known = entries.get(signature);
    if (known) known.count += count;
    else if (entries.size < MAX_CLIENT_ERRORS) {
      entries.set(signature, { kind, message, count, ...detailsOf(report, source) });
    }
  }
  return [...entries.values()];
}

export function isBenignBrowserNotice(message: unknown): boolean {
  return typeof message === 'string' && BENIGN_BROWSER_NOTICE.test(message);
}

/** Scripts that the network between the service and the reader adds to pages. Blockers stop them, and no page needs them. */
export function isEdgeInjectedResourceFailure({ kind, source, message }: ClientErrorReport): boolean {
  if (kind !== 'resource' && kind !== 'network') return false;
  return [source, message].some((text) => typeof text === 'string' && EDGE_SCRIPT.test(text));
}

const BENIGN_BROWSER_NOTICE = new RegExp(BENIGN_BROWSER_NOTICE_RE_SRC);
const EDGE_SCRIPT = /\/cdn-cgi\/|\/\/static\.cloudflareinsights\.com\//i;

function isOfTheBrowser(report: ClientErrorReport): boolean {
  return (
    (report.kind === 'error' && isBenignBrowserNotice(report.message)) || isEdgeInjectedResourceFailure(report)
  );
}

function detailsOf(
  { line, col, method, status }: ClientErrorReport,
  source: string,
): Partial<ClientErrorEntry> {
  const details = {
    source: source || undefined,
    line: wholeIn(line),
    col: wholeIn(col),
    method: clean(method, 12) || undefined,
    status: wholeIn(status),
  };
  return Object.fromEntries(Object.entries(details).filter(([, value]) => value !== undefined));
}

/** One line of at most `max` characters; nothing for what is no text. */
function clean(value: unknown, max: number): string {
  if (typeof value !== 'string') return '';
  const line = value
    .slice(0, max * 4)
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .trim();
  // A character outside the basic plane is kept or left out whole.
  return line.slice(0, max).replace(/[\ud800-\udbff]$/, '');
}

function numberIn(value: unknown): number | undefined {
  return Number.isFinite(value) ? (value as number) : undefined;
}

function wholeIn(value: unknown): number | undefined {
  const number = numberIn(value);
  return number === undefined ? undefined : Math.trunc(number);
}
