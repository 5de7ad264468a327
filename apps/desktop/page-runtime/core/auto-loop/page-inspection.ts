/**
 * The shell tries an assessment out with made-up respondents. What has to happen in the page for that happens here:
 * telling what the page collects, sending one entry as a respondent's browser would, and telling whether it arrived.
 * All of it goes through the page's own data runtime.
 */
import { DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { frameLog } from '../frame/frame-log.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';

export interface PageInspection {
  /** The first data source that takes submissions, with its key. */
  alias: string | null;
  writeKey: string | null;
  /** A copy of that source's data as it is now; null when it can't be copied. */
  skeleton: unknown;
  /** The page's own scripts and its text, as far as they fit. */
  html: string;
  lang: string;
  /** The page has no data runtime, so it collects nothing. */
  noRuntime: boolean;
}

export type SaveResult = { ok: true } | { ok: false; error: string };

export interface SaveStatus {
  saved: boolean;
  error: boolean;
  message: string;
}

/** How much of the page's scripts and text travels. */
export const MAX_HTML_CHARS = 120_000;

export function installAutoLoop(): void {
  onHostMessage('autoloop:cmd', async ({ requestId, op, payload }) => {
    try {
      postToHost('autoloop:response', { requestId, result: await run(op, (payload ?? {}) as Payload) });
    } catch (error) {
      postToHost('autoloop:response', { requestId, error: messageOf(error) });
    }
  });
}

export function inspectPage(): PageInspection {
  const app = pageApp();
  const lang = document.documentElement.lang || 'en';
  if (!app) return { alias: null, writeKey: null, skeleton: null, html: '', lang, noRuntime: true };
  const [alias, source] = Object.entries(app.sources ?? {}).find(([, { writeKey }]) => writeKey) ?? [];
  return {
    alias: alias ?? null,
    writeKey: source?.writeKey ?? null,
    skeleton: alias ? copyOf(app.data?.[alias] ?? {}) : {},
    html: readSource(),
    lang,
    noRuntime: false,
  };
}

/** Sends one entry. When the page's source has another key than expected, the page has changed and nothing is sent. */
export async function saveEntry(
  alias: string | null,
  entry: object,
  startedAtIso: string | null,
  expectWriteKey: string | null,
): Promise<SaveResult> {
  const app = pageApp();
  if (!app) return { ok: false, error: 'no-runtime' };
  const name = alias ?? Object.keys(app.sources ?? {})[0];
  const source = name === undefined ? undefined : app.sources?.[name];
  if (name === undefined || !source) return { ok: false, error: 'no-write-source' };
  if (expectWriteKey && source.writeKey !== expectWriteKey) return { ok: false, error: 'page-changed' };
  const now = Date.now();
  try {
    await app.save(name, {
      ...(copyOf(app.data?.[name] ?? {}) as object | null),
      ...entry,
      schemaContract: ENTRY_CONTRACT,
      attemptId: `al-${now}-${Math.random().toString(36).slice(2, 10)}`,
      revision: 1,
      startedAtUtc: startedAtIso ?? new Date(now - USUAL_DURATION_MS).toISOString(),
      submittedAtUtc: new Date(now).toISOString(),
      completionStatus: 'completed',
    });
  } catch (error) {
    return { ok: false, error: messageOf(error) };
  }
  frameLog.info('[auto-loop] submitted', 1, 0);
  return { ok: true };
}

export function saveStatus(alias: string | null): SaveStatus {
  const flags = (alias && pageApp()?.data?._status) || {};
  return {
    saved: flags[`${alias}Saved`] === true,
    error: flags[`${alias}Error`] === true,
    message: String(flags[`${alias}Message`] ?? ''),
  };
}

/** The scripts that are written into the page, then its text when there is room. */
export function readSource(): string {
  const pieces: string[] = [];
  let budget = MAX_HTML_CHARS;
  try {
    for (const script of document.scripts) {
      const text = script.textContent ?? '';
      if (script.hasAttribute('src') || script.hasAttribute('data-lx-autoloop') || text.length < 40) continue;
      const taken = text.slice(0, budget);
      if (!taken) break;
      pieces.push(`<script>${taken}</script>`);
      budget -= taken.length;
    }
    const text = budget > 2000 ? oneLine(shownText()) : '';
    if (text) pieces.push(`<page-text>${text.slice(0, Math.min(budget, TEXT_MAX))}</page-text>`);
  } catch {
    // What was read so far says enough.
  }
  return pieces.join('\n');
}

/** The page's booted data runtime, as far as it is used here. */
interface PageApp {
  sources?: Record<string, { writeKey?: string }>;
  data?: Record<string, Record<string, unknown>>;
  save(alias: string, entry: object): Promise<unknown>;
}

interface Payload {
  alias?: string;
  entry?: object;
  startedAtIso?: string;
  expectWriteKey?: string;
}

/** What graders know the entries of an assessment by. */
const ENTRY_CONTRACT = 'assessmentEntry@v1';
const USUAL_DURATION_MS = 8 * 60_000;
const TEXT_MAX = 20_000;

function run(op: string, payload: Payload): unknown {
  const { alias = null, entry, startedAtIso = null, expectWriteKey = null } = payload;
  if (op === 'inspect') return inspectPage();
  if (op === 'save-entry') return saveEntry(alias, entry ?? {}, startedAtIso, expectWriteKey);
  if (op === 'status') return saveStatus(alias);
  throw new Error(`unknown op: ${op}`);
}

function pageApp(): PageApp | null {
  return (window as { LXReactiveRuntime?: { app?: PageApp } }).LXReactiveRuntime?.app ?? null;
}

/** What a respondent reads on the page, without the runtime's tools over it. */
function shownText(): string {
  const look = wholeTexts();
  const { adoptedStyleSheets } = document;
  adoptedStyleSheets.push(look);
  try {
    return bodyText();
  } finally {
    adoptedStyleSheets.splice(adoptedStyleSheets.indexOf(look), 1);
  }
}

/** Of a long document, the browser reads only what is near the window. */
function wholeTexts(): CSSStyleSheet {
  const look = new CSSStyleSheet();
  look.replaceSync(`[${DOC_TAB_ATTR}] > * { content-visibility: visible !important }`);
  return look;
}

function bodyText(): string {
  const parts = [...document.body.childNodes].map((node) => {
    if (!(node instanceof HTMLElement)) return node instanceof Text ? node.data : '';
    if (isOverlayElement(node) || getComputedStyle(node).display === 'none') return '';
    // biome-ignore lint/performance/useDomNodeTextContent: hidden answers inside it are not read by anybody.
    return node.innerText;
  });
  return parts.join(' ');
}

/** Plain data only: what the runtime has wrapped around it stays behind. */
function copyOf(data: unknown): unknown {
  try {
    return JSON.parse(JSON.stringify(data));
  } catch {
    return null;
  }
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
