// The things that a list asks for: "passport, lease and the last 2 payslips" are three.

import type { FamilyHit } from '../records/family-hit.ts';
import { allMatches } from '../text/all-matches.ts';
import { askLocales } from '../words/ask-locales.ts';
import { genericStrip } from './generic-words.ts';

export const MAX_ITEMS = 20;
const MAX_ITEM_LENGTH = 120;

/** "And" in the app's languages, without those that mean something else elsewhere: Czech "a", Slovenian "in". */
const AND =
  'and|plus|then|as well as|along with|together with|und|sowie|et|ainsi que|y|e|ed|i|oraz|en|och|og|és|și|ir|и|και|ve|dan|sama|và|cùng với|cùng|kèm|va|cung|kem|और|तथा|आणि|এবং|আর|மற்றும்|మరియు|اور';
/** The same where it is written without spaces. */
const JOINED_AND =
  '(?<!\\p{L})[وו](?=\\p{L})|そして|および|と|や|和|跟|同|以及|(?:이랑|랑|하고|와|과|및)(?=\\s)';
const JOINT = `[,;+&/•·▪◦、，；،]|(?<!\\S)(?:[-–—*]|\\d{1,2}[.)])(?=\\s)|(?<![\\p{L}\\p{M}])(?:${AND})(?![\\p{L}\\p{M}])|${JOINED_AND}`;
/** What stands between two things of a list. */
export const CONNECT_RE = new RegExp(`(?:${JOINT})(?:\\s{0,2}(?:${JOINT})){0,4}`, 'giu');

interface Stretch {
  start: number;
  end: number;
}

/** "The lease and the minutes": alone, or with a number before them, minutes are a time. */
const MINUTES_RE =
  /(?<=[,;+&]\s?|(?<!\p{L})(?:the|our|their|signed|and|plus)\s)minutes(?!\p{L})|^minutes(?=\s?[,;+&]|\sand\s)/giu;

/** A passport in half of Europe's languages, and an identity card, where nothing else stands beside it. */
const PASS_RE = /(?<=^|[,;+&]\s?)(?:pass|pas|passi|pasas|pase|ids?|dni)(?=\s?[,;+&]|$)/giu;

/** Between the lines of a list that was written as one. */
export const BETWEEN_LINES = ' • ';

/**
 * The things that a list names, as they are shown; none, or two and more. A word that joins counts between two papers only. What was
 * written on a line of its own is a thing, whatever it is.
 */
export function splitItems(text: string, families: readonly FamilyHit[]): string[] {
  const lines = text.split(BETWEEN_LINES).filter((line) => /[\p{L}\p{N}]/u.test(line));
  if (lines.length < 2) return papersIn(text, families);
  let from = 0;
  const items = lines.flatMap((line) => {
    const start = text.indexOf(line, from);
    from = start + line.length;
    const within = families
      .filter((hit) => hit.start >= start && hit.end <= from)
      .map((hit) => ({ ...hit, start: hit.start - start, end: hit.end - start }));
    const several = papersIn(line, within);
    return several.length > 0 ? several : cleanItem(line, within[0]?.text ?? '') || line.trim();
  });
  return items.slice(0, MAX_ITEMS);
}

function papersIn(text: string, families: readonly FamilyHit[]): string[] {
  const alone = [MINUTES_RE, PASS_RE].flatMap((pattern) =>
    allMatches(pattern, text).map(({ 0: word, index }) => ({
      text: word,
      start: index,
      end: index + word.length,
    })),
  );
  const hits: readonly (Stretch & { text: string })[] = families.length > 0 ? [...families, ...alone] : [];
  if (hits.length < 2) return [];
  const connectors = allMatches(CONNECT_RE, text)
    .map((match): Stretch => ({ start: match.index, end: match.index + match[0].length }))
    .filter(({ start, end }) => end > start && !hits.some((hit) => hit.start < end && start < hit.end));
  const holdsHit = (from: number, to: number): boolean =>
    hits.some(({ start, end }) => start >= from && end <= to);
  const segments: Stretch[] = [];
  let from = 0;
  connectors.forEach(({ start, end }, at) => {
    const next = connectors[at + 1]?.start ?? text.length;
    if (!holdsHit(from, start) || !holdsHit(end, next)) return;
    segments.push({ start: from, end: start });
    from = end;
  });
  if (segments.length === 0) return [];
  segments.push({ start: from, end: text.length });
  const items = segments
    .map(({ start: from, end }) => {
      // "For the mortgage: payslips, …" begins its list after the colon.
      const colon = text.slice(from, end).lastIndexOf(': ');
      const start = colon >= 0 && holdsHit(from + colon, end) ? from + colon + 1 : from;
      const hit = hits.find((other) => other.start >= start && other.end <= end);
      return cleanItem(text.slice(start, end), hit?.text ?? '');
    })
    .filter(Boolean)
    .slice(0, MAX_ITEMS);
  return items.length > 1 ? items : [];
}

const ARTICLES = /^(?:(?:the|a|an|my|our|your|also|both|either|(?:copy|copies|scan|scans)\s+of)\s+)+(?=\S)/i;

/** A thing of a list without what was said around it. */
export function cleanItem(segment: string, name: string): string {
  const bare = genericStrip(segment, [...new Set(['en', 'vi', ...askLocales(segment)])], ['filler', 'frame'])
    .replace(/^[^\p{L}\p{N}"“]+|[^\p{L}\p{N}"”)]+$/gu, '')
    .replace(/^\d{1,2}[.)]\s+/, '')
    .replace(ARTICLES, '');
  const item = bare.toLowerCase().includes(name.toLowerCase()) ? bare : name;
  return item.length > MAX_ITEM_LENGTH ? name : item;
}
