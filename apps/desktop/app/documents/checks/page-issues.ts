// What a page's failures come to: which are the service's own, and what kinds of trouble the others are.
import type { ClientErrorDigest, ClientErrorReport } from '#shared/telemetry/client-errors.ts';

export type IssueLine = (typeof ORDER)[number];

export interface PageIssues {
  /** Three at most, the gravest first. */
  lines: IssueLine[];
  /** Of what didn't load; ten at most. */
  urls: string[];
  canFixWithAi: boolean;
}

/** A request to one of the service's own routes that failed on the service's side. */
export function isPlatformServerFailure(report: ClientErrorReport, ownOrigins: readonly string[]): boolean {
  const { kind, status, source } = report;
  if (kind !== 'network' || typeof status !== 'number' || status < 500 || status > 599) return false;
  const base = ownOrigins.find((origin) => /^https?:\/\//.test(origin)) ?? 'http://127.0.0.1';
  if (typeof source !== 'string' || !source.trim() || !URL.canParse(source, base)) return false;
  const { origin, pathname } = new URL(source, base);
  return ownOrigins.includes(origin) && PLATFORM_PATH.test(pathname);
}

export function summarizePageIssues(digest: ClientErrorDigest): PageIssues {
  const seen = new Set<IssueLine>();
  const urls = new Set<string>();
  for (const { kind, source = '' } of digest) {
    if (kind === 'error' || kind === 'unhandledrejection') seen.add('script');
    if (kind === 'network') seen.add('network');
    if (kind === 'resource') seen.add(resourceKind(source));
    if (kind === 'resource' && source) urls.add(source);
  }
  const lines = ORDER.filter((line) => seen.has(line)).slice(0, 3);
  return { lines, urls: [...urls].slice(0, 10), canFixWithAi: seen.has('script') };
}

const ORDER = ['script', 'file', 'image', 'video', 'audio', 'network'] as const;
const PLATFORM_PATH = /^\/(?:api|static)\//;

function resourceKind(address: string): IssueLine {
  const [path = ''] = address.split(/[?#]/, 1);
  if (/\.(?:png|jpe?g|gif|svg|webp|avif)$/i.test(path)) return 'image';
  if (/\.(?:mp4|webm|mov)$/i.test(path)) return 'video';
  return /\.(?:mp3|wav|ogg|m4a)$/i.test(path) ? 'audio' : 'file';
}
