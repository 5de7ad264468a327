// The address of the live answers: which page's they are, and whether one question is shown alone. A reload and a link that
// is passed on open the same question.
import { decoded } from '#shared/text/decoded.ts';

export interface LiveTarget extends LiveState {
  /** The page's drive path. */
  filePath: string;
}

export interface LiveState {
  /** One question at a time fills the screen. */
  present: boolean;
  /** The question that is shown then, counted from 0. The address counts from 1. */
  q: number;
}

/** Null for every other address. */
export function liveTargetFromUrl(address: string): LiveTarget | null {
  const url = URL.parse(address);
  if (url?.searchParams.get('live') !== '1') return null;
  const segments = (/^\/app\/(.+)$/.exec(url.pathname)?.[1] ?? '').split('/').filter(Boolean).map(decoded);
  const filePath = segments.filter(Boolean).join('/');
  if (segments.length < 2 || !/\.html?$/i.test(filePath)) return null;
  const q = Number.parseInt(url.searchParams.get('q') ?? '', 10) || 1;
  return { filePath, present: url.searchParams.get('present') === '1', q: Math.max(0, q - 1) };
}

/** The address as a path, with this state in place of the one that it has; null takes that out. */
export function withLiveState(address: string, state: LiveState | null): string {
  const url = URL.parse(address);
  if (!url) return address;
  const { searchParams: query } = url;
  for (const name of ['live', 'present', 'q']) query.delete(name);
  if (state) query.set('live', '1');
  if (state?.present) {
    query.set('present', '1');
    if (state.q > 0) query.set('q', String(state.q + 1));
  }
  return url.pathname + url.search + url.hash;
}
