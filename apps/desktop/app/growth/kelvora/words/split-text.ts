// Long questions and claims in two: a headline, and what follows it more quietly.

export interface SplitText {
  head: string;
  /** Null for a text that is short, or has no place to part it. */
  tail: string | null;
}

/** Where a question can be parted, the best place first. What matches is left out. */
const BOUNDARIES = [
  /\?\s+/g,
  /\s+[—–]\s+|—/g,
  /;\s+/g,
  /:\s+/g,
  /,\s+(?:and|or)\s+(?=(?:are|because|can|do|does|how|is|what|when|which|who|why|will|would)\b)/gi,
  /,\s+(?=(?:after|before|given|if|once|provided|so that|when|without)\b)/gi,
];

/** Where a claim turns, the best place first. The word that turns it opens the second half. */
const TURNS = [
  /,?\s+because\b/gi,
  /,\s+but\b/gi,
  /,?\s+(?:even though|although)\b/gi,
  /,?\s+so that\b/gi,
  /,\s+which\b/gi,
  /,?\s+(?:as long as|provided that|only if|unless)\b/gi,
  /,?\s+(?:rather than|instead of)\b/gi,
  // Not the last of several things.
  /,\s+(?:and|so)\b(?=\s+(?:he|it|nobody|nothing|she|there|they|this|we|you)\b)/gi,
];

export function splitQuestion(question: string | null | undefined): SplitText {
  const whole = (question ?? '').trim();
  const match = whole.length > 112 && firstMatch(whole, BOUNDARIES, 40, 124);
  if (!match) return { head: whole, tail: null };
  const { before, after } = match;
  return { head: before + (whole.endsWith('?') ? '?' : ''), tail: capitalised(after) };
}

export function splitClaim(claim: string | null | undefined): SplitText {
  const whole = (claim ?? '').trim();
  const match = whole.length > 96 && firstMatch(whole, TURNS, 34, 118);
  if (!match) return { head: whole, tail: null };
  const { before, turn, after } = match;
  return { head: `${before}.`, tail: capitalised(`${turn.replace(/^[,\s]+/, '')} ${after}`.trim()) };
}

/** The first match of the first pattern that begins in this range. */
function firstMatch(text: string, patterns: readonly RegExp[], from: number, to: number) {
  for (const pattern of patterns) {
    for (const { 0: turn, index } of text.matchAll(pattern)) {
      if (index < from || index > to) continue;
      const before = text.slice(0, index).replace(/[,;:—–\s]+$/, '');
      return { before, turn: turn.trim(), after: text.slice(index + turn.length).trim() };
    }
  }
  return null;
}

function capitalised(text: string): string {
  const [first = ''] = text;
  return first.toUpperCase() + text.slice(first.length);
}
