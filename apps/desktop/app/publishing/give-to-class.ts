// A page that collects answers can be given to a class. Whoever shares or publishes it asks here whether to offer that,
// and sends the request that the give-to-class sheet hears.

import { isHtmlName } from '#shared/files/drive-path.ts';
import type { ReadPage } from '#shared/service/files.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { createLogger } from '../core/log/logger.ts';
import { ask } from '../core/service/ask.ts';
import { statusOf } from '../core/service/network-error.ts';
import { GIVE_TO_CLASS_EVENT, type GiveToClassRequest, sendWindowEvent } from '../core/window-events.ts';

export interface GiveOffer {
  title: string;
}

export type PublishedKind = 'deck' | 'form' | 'page';

export interface PublishedItem {
  mode: 'file' | 'folder';
  /** Null for a folder of several pages. */
  kind: PublishedKind | null;
  canMakeNext: boolean;
  canPresent: boolean;
}

/** "next-page": make another page. "answers": see what people answer. */
export interface NextStep {
  kind: 'next-page' | 'present' | 'answers';
}

const TITLE_WITHIN = 20_000;
const LONGEST_TITLE = 120;
const log = createLogger('share-give');

export function requestGiveToClass(request: GiveToClassRequest): void {
  sendWindowEvent(GIVE_TO_CLASS_EVENT, request);
}

/** Never fails, and never takes longer than its time: sharing goes on without the offer. */
export async function giveOfferFor(path: string, timeoutMs = 1500): Promise<GiveOffer | null> {
  if (!isHtmlName(path)) return null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<'late'>((resolve) => {
    timer = setTimeout(resolve, timeoutMs, 'late');
  });
  try {
    const options = { noRetry: true, silent: true };
    const read = ask('GET /files/*', { rest: path }, options);
    const page = await Promise.race([read, late]);
    if (page !== 'late') return offerOf(page);
    log.info('[share-give] lookup timed out; plain Share', { timeoutMs });
  } catch (error) {
    log.info('[share-give] lookup failed; plain Share', { status: statusOf(error) });
  } finally {
    clearTimeout(timer);
  }
  return null;
}

export function documentTitleOf(html: string): string {
  const written = /<title(?:\s[^>]*)?>([\s\S]*?)<\/title\s*>/i.exec(html.slice(0, TITLE_WITHIN))?.[1] ?? '';
  const words = oneLine(written.replace(/<[^>]*>/g, ''));
  const { head } = new DOMParser().parseFromString(`<title>${words}</title>`, 'text/html');
  return (head.textContent ?? '').trim().slice(0, LONGEST_TITLE);
}

export function collectsAnswers(html: string): boolean {
  if (html.includes('data-lx-write-target')) return true;
  if (!/<form[\s>]/i.test(html)) return false;
  return [...html.matchAll(/<(?:input|select|textarea)\b[^>]*>/gi)].some(([tag]) => {
    const name = /\sname\s*=\s*(["'])(.*?)\1/is.exec(tag)?.[2];
    return Boolean(name?.trim()) && !/\stype\s*=\s*["']?(?:submit|button|reset|hidden)\b/i.test(tag);
  });
}

/** What to offer after something was published. */
export function nextStepFor({ mode, kind, canMakeNext, canPresent }: PublishedItem): NextStep | null {
  if (kind === 'form') return { kind: 'answers' };
  if (kind === 'deck' && canPresent) return { kind: 'present' };
  const mayGoOn = kind !== null || mode === 'folder';
  return mayGoOn && canMakeNext ? { kind: 'next-page' } : null;
}

/** Giving a page publishes it, so it takes that right. */
function offerOf(page: ReadPage | null): GiveOffer | null {
  const { content, permissions } = page ?? {};
  if (typeof content !== 'string' || permissions?.publish === false || !collectsAnswers(content)) return null;
  return { title: documentTitleOf(content) };
}
