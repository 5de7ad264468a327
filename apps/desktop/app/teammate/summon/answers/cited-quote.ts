import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';

export interface CitedQuote {
  before: string;
  value: string;
  after: string;
}

/** The value as it stands in its file, with a few words around it. Null where nobody knows them. */
export function citedQuote({ context, value }: ChatAnswer, max = 34): CitedQuote | null {
  if (!context || value === undefined) return null;
  return { before: endOf(context.before, max), value, after: startOf(context.after, max) };
}

function endOf(text: string, max: number): string {
  if (text.length <= max) return text;
  const end = text.slice(-max);
  const blank = end.slice(0, -1).indexOf(' ');
  return `… ${end.slice(blank + 1).trimStart()}`;
}

function startOf(text: string, max: number): string {
  if (text.length <= max) return text;
  const start = text.slice(0, max);
  const blank = start.lastIndexOf(' ');
  return `${(blank > 0 ? start.slice(0, blank) : start).trimEnd()} …`;
}
