/** What a suggestion says, as it fits into the line that it stands in. */
import { plainOf, type SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import type { GhostSuggestion } from '../asking/state.ts';

export function linesOf({ text, fresh, block }: GhostSuggestion): SuggestionLine[] {
  const lines = parseSuggestion(text, fresh);
  const [first] = lines;
  // An empty line that is an item, a heading or a quotation already needn't become one.
  return first && fresh && isAlready(first, block)
    ? [{ kind: 'text', runs: first.runs }, ...lines.slice(1)]
    : lines;
}

export function plainTextOf(ghost: GhostSuggestion): string {
  return plainOf(linesOf(ghost));
}

function isAlready({ kind, level, sub }: SuggestionLine, { localName: tag }: Element): boolean {
  if (kind === 'ul' || kind === 'ol') return tag === 'li' && !sub;
  if (kind === 'h') return tag === `h${level}`;
  return (kind === 'quote' && tag === 'blockquote') || (kind === 'callout' && tag === 'aside');
}
