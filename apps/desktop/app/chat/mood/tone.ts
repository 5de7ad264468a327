// How a message sounds, so that Vyr's face can answer before its words do.

import type { MessageTone } from '../face/pose.ts';

const HEAD_CHARS = 280;
const TAIL_CHARS = 200;
/** Who thanks at length has more to say. */
const THANKS_CHARS = 160;

const THANKS = /\b(?:thank(?:s| you)|thx|cheers|much appreciated|i appreciate|grateful)\b/i;

/**
 * Each part is an alternative of its own. Apostrophes may be straight, curly or left out, and
 * question or exclamation marks count from four in a row.
 */
const FRUSTRATED = new RegExp(
  [
    String.raw`\b(?:ugh+|argh+|grr+|useless|ridiculous|annoying|frustrat\w+|terrible|awful|come on|fed up)\b`,
    String.raw`\b(?:not working|(?:doesn|didn|won|isn)['’]?t work\w*|keeps? (?:failing|crashing|getting)|still (?:wrong|broken|not))\b`,
    String.raw`\b(?:that|this|it)(?:['’]s| is) (?:all |completely |totally |still )?(?:wrong|broken|not what i)`,
    String.raw`\b(?:i (?:already )?(?:said|told you)|how many times|(?:third|fourth|hundredth) time)\b`,
    '[?？!]{4,}',
  ].join('|'),
  'i',
);

const DOING =
  'add|build|calculate|change|check|convert|create|design|do|draft|draw|explain|find|fix|give|help|list|look|make|' +
  'plan|prepare|put|remove|rewrite|search|send|shorten|show|sort|summari[sz]e|tell|translate|turn|update|write';

/**
 * A verb counts only where a clause begins, after any number of filler words: in "ok, now shorten
 * the second part" both "ok," and "now" are skipped before "shorten" matches. Phrases such as
 * "could you" count anywhere.
 */
const REQUEST = new RegExp(
  [
    String.raw`(?:^|[.!?;:,\n]\s*)(?:(?:hi|hello|hey|ok(?:ay)?|now|then|and|vyr|please|so)\b[\s,.!]*)*(?:${DOING})\b`,
    String.raw`\b(?:please|(?:can|could|would|will) you|i(?:['’]d| would) like|i (?:need|want)|let['’]?s)\b`,
  ].join('|'),
  'i',
);

const QUESTION =
  /[?？؟]|(?:^|[.!]\s+)(?:what|why|how|who|whose|when|where|which|is|are|do|does|did|can|could|should)\b/i;

/**
 * Without the `u` flag the class would hold halves of emoji, and one half is shared by many
 * others.
 */
const EXCITED =
  /!{2,}|\b(?:wow|woo+hoo+|yay|hooray|amazing|awesome|fantastic|brilliant|incredible|love (?:it|this|that)|can['’]?t wait|so excited)\b|[🎉🥳🤩😍🚀🙌]/iu;

/**
 * The first match wins, so the order is the rule: "Could you look at my table?" is a request
 * despite its question mark, and excitement shows only when nothing else fits.
 */
export function toneOf(message: string): MessageTone {
  const text = message.trim();
  if (!text) return 'neutral';
  const head = text.slice(0, HEAD_CHARS);
  if (text.length < THANKS_CHARS && THANKS.test(head)) return 'thanks';
  if (FRUSTRATED.test(head)) return 'frustrated';
  if (REQUEST.test(head)) return 'request';
  if (QUESTION.test(text.slice(-TAIL_CHARS)) || QUESTION.test(head)) return 'question';
  return EXCITED.test(head) ? 'excited' : 'neutral';
}
