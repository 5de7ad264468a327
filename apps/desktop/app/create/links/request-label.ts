// A short name for what somebody asks for, taken from their own words.

import { fold } from '#shared/text/fold.ts';
import { oneLine } from '#shared/text/one-line.ts';

const MOST = 40;
const LEAST_CUT = 12;
const MOST_WORDS = 6;

/**
 * Only the first phrase of this list that fits is taken off, and once: "please can you make a
 * menu" loses "please" and keeps the rest.
 */
const ADDRESS = [
  ...['can you', 'could you', 'please', 'i want to', 'i need to', "i'?d like to", "let'?s", 'help me'],
  ...['i want', 'i need', 'create for me', 'make me', 'build me'],
].map((phrase) => new RegExp(`^${phrase} `, 'i'));
/**
 * The space after the verb is required, so "creative" isn't cut to "ative".
 */
const MAKING =
  /^(?:make|create|build|generate|design|write|develop|code|set up|craft|prepare|tao|tạo|hãy|hay|crea|crear|haz|hacer|diseña)\s+(?:me )?/iu;
const ARTICLE = /^(?:a|an|the|một|mot|un|una) /iu;
/** Letters with their marks, and digits, of any script. */
const LEADING = /^[^\p{L}\p{M}\p{N}]+/u;
/**
 * Closing brackets at the end are kept, so "Menu (draft)" stays whole.
 */
const TRAILING = /[^\p{L}\p{M}\p{N})\]]+$/u;

const STOP_WORDS = new Set(
  (
    'a an the and or of for to in on at with from by about my our your their his her its this that some any new ' +
    'is are be that which who der die das und fur mit un una el la los las de del y para con le les des du et pour'
  ).split(' '),
);

/**
 * Each step leaves the start of the text ready for the next: separators become spaces, then the
 * address, the verb and the article go. "please make a menu_card" becomes "Menu Card".
 */
export function titleCaseLabel(text: unknown): string {
  let label = oneLine(
    String(text ?? '')
      .replace(/\p{Cc}/gu, ' ')
      .replace(/[/\\]+/g, ' ')
      .replace(/[-_]+/g, ' '),
  );
  const address = ADDRESS.find((phrase) => phrase.test(label));
  if (address) label = label.replace(address, '');
  label = label.replace(MAKING, '').replace(ARTICLE, '').trim();
  label = label.replace(LEADING, '').replace(TRAILING, '').trim();
  label = label.replace(
    /(^|\s)(\p{L})/gu,
    (_, before: string, letter: string) => before + letter.toUpperCase(),
  );
  if (label.length <= MOST) return label;
  const cut = label.slice(0, MOST);
  // A cut at a space needs more than 12 characters before it; otherwise, as with one very long
  // word, the label is cut at 40.
  const space = cut.lastIndexOf(' ');
  // No letter is cut in half.
  return (space > LEAST_CUT ? cut.slice(0, space) : cut.replace(/[\ud800-\udbff]$/, '')).trim();
}

/**
 * Only the words before the first comma, full stop, line break, exclamation or question mark
 * count.
 */
export function deriveProjectNameFromPrompt(request: string): string {
  const first = request.split(/[,.\n!?]/, 1)[0]!.trim();
  const words = titleCaseLabel(first).split(' ');
  // The words have capitals by now and the set holds small letters, so the match rests on fold.
  // With fewer than two words left, the unfiltered ones are used.
  const telling = words.filter((word) => !STOP_WORDS.has(fold(word)));
  return titleCaseLabel((telling.length >= 2 ? telling : words).slice(0, MOST_WORDS).join(' '));
}
