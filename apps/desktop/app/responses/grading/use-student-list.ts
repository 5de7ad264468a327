// A list of students, read anew whenever what is asked for or the answers themselves have changed.
import { statusOf } from '../../core/service/network-error.ts';
import { type Answer, useAnswer } from '../../core/service/use-answer.ts';
import type { RequestParameters, ResponsesReading } from '../screen/reading.ts';

export interface StudentList<List> {
  tag: 'gradebook' | 'roster';
  route: 'GET /gradebook' | 'GET /assessment/roster';
  /** Null as long as nothing is to be read. */
  own: RequestParameters | null;
  read(answer: unknown): List;
  /** Whether an AI is still at work on some of it. */
  isWaiting(list: List): boolean;
}

const LOOKS_AGAIN_MS = 3000;

/** The failure is a code, such as "roster:500". */
export function useStudentList<List>(
  { ask, address, version }: Pick<ResponsesReading, 'ask' | 'address' | 'version'>,
  { tag, route, own, read, isWaiting }: StudentList<List>,
): Answer<List> {
  const about = own && `${address(route, own)}#${version}`;
  return useAnswer(
    tag,
    about,
    async (signal) => read(await ask(route, own!, { signal, silent: true })),
    (failure) => `${tag}:${statusOf(failure) ?? 0}`,
    { keepsLast: true, againMs: (list) => (isWaiting(list) ? LOOKS_AGAIN_MS : null) },
  );
}

export function wholeCount(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}

export function listIn<Item>(value: unknown): Item[] {
  return Array.isArray(value) ? value : [];
}
