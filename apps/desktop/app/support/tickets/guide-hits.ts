// The tutorials that match a question, as a search answers them, and the words in them that matched.

export interface GuideHit {
  href: string;
  title: string;
  /** The section's title; empty when it isn't known. */
  section: string;
  /** How long it takes to read. */
  time?: string;
  /** With its matches in `mark` elements. */
  snippet: string;
}

export interface SnippetRun {
  text: string;
  hit: boolean;
}

const NAME = /^[a-z\d-]+$/i;

export function toGuideHits(answer: unknown, most = 5): GuideHit[] {
  const { hits } = Object(answer) as { hits?: unknown };
  if (!Array.isArray(hits)) return [];
  return hits.flatMap((one): GuideHit[] => (isHit(one) ? [hitOf(one)] : [])).slice(0, most);
}

/** The snippet's text in pieces. None of its markup is left. */
export function splitMarks(snippet = ''): SnippetRun[] {
  const runs = snippet
    .split(/<mark\b[^>]*>([\s\S]*?)<\/mark>/i)
    .map((text, place) => ({ text: decoded(text), hit: place % 2 === 1 }));
  return runs.filter(({ text }) => text !== '');
}

interface Found extends Record<string, unknown> {
  section: string;
  task: string;
  title: string;
}

function isHit(one: unknown): one is Found {
  const { section, task, title } = Object(one) as Record<string, unknown>;
  return [section, task].every((name) => NAME.test(textOf(name))) && textOf(title) !== '';
}

function hitOf({ section, task, title, sectionTitle, time, snippet }: Found): GuideHit {
  return {
    href: `/tutorials/${section}/${task}`,
    title,
    section: textOf(sectionTitle),
    ...(typeof time === 'string' && { time }),
    snippet: textOf(snippet),
  };
}

function decoded(text: string): string {
  return text
    .replace(/<[^>]*>/g, '')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replaceAll('&#39;', "'")
    .replaceAll('&amp;', '&');
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
