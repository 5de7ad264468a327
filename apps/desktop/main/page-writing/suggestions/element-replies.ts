// What a model says of elements to insert: the rest of a description that somebody has begun, or up to three ideas.
import { oneLine } from '#shared/text/one-line.ts';
import { checkSpecialLines, type KindLookup } from '../../device-ai/suggest/special-lines.ts';
import { META, NOTHING, REFUSAL } from './reply-screens.ts';

const MOST_IDEAS = 3;
const LONGEST = 180;
/** Settings that a model writes before the words. */
const LEADING_SETTINGS = /^\s*(?:(?:source|dataset|kind)\s*=\s*(?:"[^"]*"|'[^']*'|\S+)\s*|\{[^}]*\}\s*)+/i;

/**
 * Returns only what continues `typed`, on one line, or nothing if the reply doesn't fit.
 */
export function cleanElementDescription(raw: string, kind: string, typed: string): string {
  const reply = raw.replaceAll('\r', '');
  let text = reply.replace(LEADING_SETTINGS, ' ').replace(/^[ \t]*\n\s*/, ' ');
  if (!reply.startsWith(':::') && text.startsWith(':::')) return '';
  if (NOTHING.test(text) || REFUSAL.test(text) || META.test(text)) return '';
  // If the model wrote a whole element line, only the words behind its kind matter. With `sales
  // by` typed, `::: chart Sales by region` gives ` region`; a description that begins otherwise
  // gives nothing.
  const line = new RegExp(`^\\s*:::\\s*(?:${kind}|[a-z][a-z-]*)\\s+(.*)$`, 'm').exec(text);
  if (line) {
    const begun = typed.trimStart();
    const described = line[1]!;
    if (!begun) text = described;
    else text = described.toLowerCase().startsWith(begun.toLowerCase()) ? described.slice(begun.length) : '';
  }
  text = text
    .split('\n')[0]!
    .split(':::')[0]!
    .replace(/\{[^}]*(?:\}|$)/g, ' ')
    .replace(/ {2,}/g, ' ')
    .replace(/["“”\s]+$/, '');
  // The leading space stays only where the typed text ends in the middle of a line without one.
  if (!typed || /\s$/.test(typed)) text = text.trimStart();
  // The last word goes too, since the cut may have split it.
  if (text.length > LONGEST) text = text.slice(0, LONGEST).replace(/\s*\S*$/, '');
  return /[\p{L}\p{N}]/u.test(text) ? text : '';
}

/**
 * Moves settings behind the words, which the pattern in `cleanElementIdeas` requires: `chart
 * {source=a} Sales` becomes `chart Sales {source=a}`. A bare `source=a` in front of the words is
 * dropped, not moved.
 */
export function attrsLast(idea: string): string {
  const [, kind, rest] = /^([a-z][a-z-]*)\b\s*([\s\S]*)$/.exec(idea) ?? [];
  if (!kind) return idea;
  const groups = rest!.match(/\{[^}]*\}/g) ?? [];
  const words = oneLine(
    rest!
      .replace(/\{[^}]*\}/g, ' ')
      .trimStart()
      .replace(/^(?:source|dataset)\s*=\s*(?:"[^"]*"|'[^']*'|\S+)\s*/i, ''),
  );
  return [kind, words, ...groups].filter(Boolean).join(' ');
}

/** Lines, at most one of each kind and source. */
export function cleanElementIdeas(
  raw: string,
  datasets: readonly string[],
  kindOf: KindLookup,
  declined: readonly string[] = [],
): string {
  const reply = raw.replaceAll('\r', '');
  if (NOTHING.test(reply.replace(/^\s*:::\s*/, '')) || REFUSAL.test(reply)) return '';
  // What stands before the first `:::` is preamble and is skipped; each idea ends with its line.
  const ideas = reply
    .split(':::')
    .slice(1)
    .map((idea) =>
      idea
        .split('\n')[0]!
        .replace(/["“”\s.]+$/, '')
        .trim(),
    )
    .filter((idea) => /^[a-z]/.test(idea))
    .map((idea) => `::: ${attrsLast(idea)}`);
  // Keyed by kind and source, so the first idea of a pair wins and the order of the reply is kept.
  const kept = new Map<string, string>();
  for (const line of checkSpecialLines(ideas.join('\n'), datasets, kindOf, declined).split('\n')) {
    // A line needs words outside the braces and at most one group of settings, at its end; others
    // don't match and are dropped.
    const [, kind, settings = ''] = /^::: ([a-z][a-z-]*) [^{}]*[^{}\s][^{}]*(\{[^}]*\})?$/.exec(line) ?? [];
    const source = /\bsource\s*=\s*["']?([\w-]+)/.exec(settings)?.[1] ?? '';
    if (kind && !kept.has(`${kind} ${source}`)) kept.set(`${kind} ${source}`, line);
  }
  // Limited after the duplicates are gone, so they don't use up places.
  return [...kept.values()].slice(0, MOST_IDEAS).join('\n');
}
