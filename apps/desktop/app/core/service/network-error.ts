// Sorts any failure into the few kinds that callers act on. Nothing here ever throws.
import { objectIn } from '#shared/values/given.ts';

export interface NetworkErrorClass {
  kind: 'timeout' | 'reset' | 'refused' | 'offline' | 'none';
  /** True when the same request may well succeed a little later. */
  transient: boolean;
}

const REFUSED_CODES = ['ECONNREFUSED', 'ENOTFOUND', 'EAI_AGAIN'];
const RESET_CODES = ['ECONNRESET', 'EPIPE'];

/** What browsers say when they are offline or the request never got through. */
const OFFLINE_WORDS = [
  'failed to fetch',
  'load failed',
  'networkerror',
  'network error',
  'network request failed',
  'offline',
  'disconnected',
];

export function classifyNetworkError(error: unknown): NetworkErrorClass {
  const kind = kindOf(error);
  return { kind, transient: kind !== 'none' };
}

/** The HTTP status that an error carries as `status`, `statusCode` or `code`, or undefined. */
export function statusOf(error: unknown): number | undefined {
  if (error === null || error === undefined) return undefined;
  const { status, statusCode, code } = objectIn(error);
  const value = status ?? statusCode ?? code;
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  if (typeof value === 'string' && /^\d+$/.test(value.trim())) return Number(value.trim());
  return undefined;
}

/** The failure's own text, or the fallback when it has none. */
export function errText(error: unknown, fallback: string): string {
  const fields = objectIn(error);
  const texts = [error, fields.message, fields.error];
  return texts.find((text): text is string => typeof text === 'string' && text.trim() !== '') ?? fallback;
}

/** The same for the person. What a service says of a fault of its own helps nobody: `own` tells what hasn't been done. */
export function reasonFor(error: unknown, own: string): string {
  return (statusOf(error) ?? 0) >= 500 ? own : errText(error, own);
}

function kindOf(error: unknown): NetworkErrorClass['kind'] {
  const fields = objectIn(error);
  if (fields.name === 'TimeoutError') return 'timeout';
  const status = statusOf(error);
  if (status === 408) return 'timeout';
  if (status === 0 || status === 423 || status === 429) return 'reset';
  if (status !== undefined && status >= 500 && status <= 599) return 'reset';

  const code = typeof fields.code === 'string' ? fields.code.toUpperCase() : '';
  if (REFUSED_CODES.includes(code)) return 'refused';
  if (RESET_CODES.includes(code)) return 'reset';
  if (code === 'ETIMEDOUT') return 'timeout';

  const message = messageOf(error, fields).toLowerCase();
  const says = (...words: string[]): boolean => words.some((word) => message.includes(word));
  if (says('timeout', 'timed out')) return 'timeout';
  if (says(...OFFLINE_WORDS)) return 'offline';
  if (says('econnreset', 'epipe')) return 'reset';
  if (says('econnrefused', 'enotfound', 'connection refused', 'unreachable')) return 'refused';
  return 'none';
}

function messageOf(error: unknown, fields: Record<string, unknown>): string {
  if (typeof error === 'string') return error;
  try {
    return String(fields.message ?? fields.error ?? error ?? '');
  } catch {
    return '';
  }
}
