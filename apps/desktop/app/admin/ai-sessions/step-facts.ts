// What the cards of a session's steps read in them.
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import { fieldsOf, requestsIn, stepCallId } from './call-ids.ts';

const MOST_QUERY = 60;

/** The call that a step belongs to, with how many more there are: "A +2". */
export function stepStage(step: Pick<AiStep, 'input' | 'output'>): string | undefined {
  const { length } = requestsIn(step.input);
  const callId = stepCallId(step);
  const isOfFirst = typeof fieldsOf(requestsIn(step.input)[0])?.callId === 'string';
  return callId && isOfFirst && length > 1 ? `${callId} +${length - 1}` : callId;
}

/** As the cards print it: a text as it is, else JSON, and a dash for what is missing. */
export function printed(value: unknown): string {
  if (value === undefined || value === null) return '—';
  if (typeof value === 'string') return value;
  try {
    return JSON.stringify(value, null, 2) ?? String(value);
  } catch {
    return String(value);
  }
}

export const isToolCall = ({ type }: AiStep): boolean => type === 'tool-call';
export const isMediaSearch = ({ type }: AiStep): boolean => type === 'media-search';

export interface ToolCall {
  tool: string;
  round: number;
  args: unknown;
  result: unknown;
}

export function toolCallOf({ input, output }: AiStep): ToolCall {
  const { tool, round, args } = fieldsOf(input) ?? {};
  return {
    tool: textOf(tool) || 'tool',
    round: typeof round === 'number' ? round : 0,
    args,
    result: fieldsOf(output)?.result,
  };
}

export interface FoundMedia {
  picture?: string;
  alt: string;
  query: string;
  /** Its beginning, in quotes. */
  shownQuery: string;
  source: string;
  sourceText: string;
}

export function foundMediaOf({ input, output }: AiStep): FoundMedia {
  const found = fieldsOf(output) ?? {};
  const query = textOf(fieldsOf(input)?.query);
  const source = textOf(found.source) || 'unknown';
  return {
    picture: textOf(found.thumbnailUrl) || textOf(found.url) || undefined,
    alt: textOf(found.title) || query || 'media',
    query,
    shownQuery: `“${query.slice(0, MOST_QUERY)}”`,
    source,
    sourceText: source === 'workspace' ? 'workspace (user upload)' : source,
  };
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
