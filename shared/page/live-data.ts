// Live data in a page: a small box that asks one of the service's sources for its values each time the page is shown.
// The page keeps the source and what it is asked with, never an answer.
import { escapeHtml } from '../text/escape-html.ts';

/** The parameters of a source by their names. */
export type LiveDataValues = Readonly<Record<string, string | number | null | undefined>>;

export const LIVE_DATA_ATTR = 'data-veskarune-live-data';
export const LIVE_DATA_PARAMS = 'data-params';

/** The box as it is written into a page. Its loading line stays until the page's script shows an answer. */
export function buildLiveDataSnippet(sourceId: string, values: LiveDataValues): string {
  const given = Object.entries(values).filter(([, value]) => value != null && value !== '');
  const params = JSON.stringify(Object.fromEntries(given.map(([name, value]) => [name, String(value)])));
  return [
    `<div ${LIVE_DATA_ATTR}="${escapeHtml(sourceId)}" ${LIVE_DATA_PARAMS}="${escapeHtml(params)}"`,
    ` class="qz-live-data-widget" style="${BOX}">`,
    '<span class="qz-live-data-loading" style="color:#5f6368;font-size:14px;">Loading live data…</span></div>',
  ].join('');
}

/** Below "/api/v1". */
export function liveDataPath(sourceId: string, values: LiveDataValues): string {
  const query = new URLSearchParams(
    Object.entries(values).map(([name, value]) => [name, value == null ? '' : String(value)]),
  );
  return `/live-data/${encodeURIComponent(sourceId)}?${query}`;
}

const MOST_LINES = 12;

/** What is shown of an answer: its texts and numbers by their names, the first one large. */
export function liveDataLines(data: unknown): { label: string; value: string }[] {
  if (typeof data !== 'object' || data === null) return [];
  return Object.entries(data)
    .filter(([, value]) => ['string', 'number', 'boolean'].includes(typeof value))
    .slice(0, MOST_LINES)
    .map(([label, value]) => ({ label, value: String(value) }));
}

const BOX = [
  'display:inline-block',
  'padding:12px 16px',
  'border-radius:8px',
  'background:rgba(20,184,166,0.08)',
  'border:1px solid rgba(20,184,166,0.25)',
  'font-family:inherit',
  'min-width:120px;',
].join(';');
