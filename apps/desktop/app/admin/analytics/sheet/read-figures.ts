// Asking for the figures of a sheet. Only the newest question counts; while another range is asked for, the old figures stay.
import { useRef } from 'react';
import type { FigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { classifyNetworkError } from '../../../core/service/network-error.ts';
import { type Answer, useAnswer } from '../../../core/service/use-answer.ts';
import { adminFetch } from '../../requests/admin-fetch.ts';
import { type PolledFetch, usePolledFetch } from '../../requests/polled-fetch.ts';

export class HttpFailure extends Error {
  readonly status: number;
  constructor(status: number) {
    super(`HTTP ${status}`);
    this.status = status;
  }
}

/** `path` begins with "/api/v1/". After the deadline it fails with a `TimeoutError`. */
export async function readFigures<Figures>(
  path: string,
  signal: AbortSignal,
  deadlineMs?: number,
): Promise<Figures> {
  const until = deadlineMs ? AbortSignal.any([signal, AbortSignal.timeout(deadlineMs)]) : signal;
  const answer = await adminFetch(path, { signal: until });
  if (!answer.ok) throw new HttpFailure(answer.status);
  return (await answer.json()) as Figures;
}

/** What a sheet draws. */
export interface Figures<Value> extends Pick<Answer<Value>, 'answer' | 'failure' | 'isBusy'> {
  again(): unknown;
  /** Of a sheet that is asked for again and again. */
  live?: PolledFetch<Value>;
}

type Asked<Name> = Name extends `GET /sys-admin/${infer Path}` ? Path : never;
/** Such as "analytics/chat". */
export type FigurePath = Asked<keyof FigureRoutes>;
export type FiguresOf<Path extends FigurePath> = FigureRoutes[`GET /sys-admin/${Path}`]['answer'];

/** Asks when the sheet opens, when the query is another one, and by `again`. */
export function useFigures<Path extends FigurePath>(path: Path, query: string): Figures<FiguresOf<Path>> {
  const url = urlOf(path, query);
  return useAnswer(path, url, (signal) => readFigures<FiguresOf<Path>>(url, signal), wordsFor, {
    keepsLast: true,
  });
}

/** The same for figures that are to be live. With another query, those of the last one stay until the new ones are there. */
export function useLiveFigures<Path extends FigurePath>(
  path: Path,
  query: string,
  everyMs: number,
): Figures<FiguresOf<Path>> {
  const live = usePolledFetch<FiguresOf<Path>>(urlOf(path, query), everyMs);
  const last = useRef<FiguresOf<Path>>(undefined);
  last.current = live.data ?? last.current;
  const hasFailed = live.data === undefined && live.error !== null;
  return {
    answer: last.current,
    failure: hasFailed ? wordsFor(new Error(live.error!)) : null,
    isBusy: live.data === undefined && !hasFailed,
    again: live.refresh,
    live,
  };
}

const urlOf = (path: string, query: string): string => `/api/v1/sys-admin/${path}${query && `?${query}`}`;

function wordsFor(failure: unknown): string {
  const isCutOff = classifyNetworkError(failure).kind === 'offline';
  return `The figures can’t be read: ${isCutOff ? 'the service can’t be reached.' : apiErr(failure)}`;
}
