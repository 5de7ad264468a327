// Replies that are no content: nothing to add, a refusal, or talk about the task.
export const NOTHING =
  /^[\s"'“(*_]*(?:nothing(?: (?:to add|more|else|needed|fits|here))?|none|no (?:suggestions?|ideas?|changes?|elements?|addition)(?: (?:needed|here))?|n\/a|empty|\(?blank\)?)[\s"'”).!*_]*$/i;
/** A letter may be sorry, too, and unable to come: only what speaks of the task counts. */
export const REFUSAL = anyOf(
  'i',
  /^\s*i(?:['’]?m| am) sorry,? but(?:\s*$|\s+i (?:can['’]?t|cannot|won['’]?t|am unable to|am not able to) (?:help|assist|comply|continue|fulfil|generate|provide that|do that)\b)/,
  /^\s*(?:sorry,? (?:but )?)?i(?:['’]?m| am)? (?:can['’]?t|cannot|won['’]?t|unable to|not able to) (?:comply\b|(?:help|assist)(?: you)? with (?:that|this|your request|the request)\b|(?:continue|complete|write|suggest|generate|provide|produce) (?:this|that|the|an?|any) (?:\w+ )?(?:request|task|suggestion|continuation|completion|response)\b)/,
  /^\s*as an? (?:ai|(?:large )?language model|ai (?:language model|model|assistant)|(?:virtual |writing )?assistant),? i\b/,
);
/** On any line. */
export const META = anyOf(
  'im',
  /^\s*here(?: is|['’]s| are)\b.*\b(?:suggest\w+|continuations?|completions?|(?:next|revised|rewritten) (?:lines?|words?|sentences?|paragraphs?|versions?|text))\b.*:\s*$/,
  /^\s*(?:sure|certainly|of course|absolutely)[,!.]? (?:here(?: is|['’]s| are)\b.*:\s*$|(?:i['’]?d be|i(?:['’]m| am)) (?:happy|glad) to help\b)/,
  /^\s*(?:sure|certainly|of course|absolutely)!\s*$/,
  /^\s*(?:the|this) (?:suggestion|continuation) (?:is|should|would|will|continues|completes|adds|follows|fits)\b/,
  /^\s*the user (?:wants|asked|asks|seems|is (?:writing|typing|asking))\b.*\b(?:me|continuation|suggestions?|sentence|paragraph|document)\b/,
  /^\s*(?:the document so far\b|⟨CURSOR⟩|⟦current block⟧)/,
);
/** Of a slide's box. */
export const NOTHING_AFTER =
  /^[\s(*_]*(?:leave (?:it |this )?(?:empty|blank)|(?:stays|remains) (?:empty|blank)|no text(?: here)?|nothing(?: here)?|empty)[\s).!*_]*$/i;

function anyOf(flags: string, ...patterns: RegExp[]): RegExp {
  return new RegExp(patterns.map(({ source }) => source).join('|'), flags);
}
