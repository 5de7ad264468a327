// Replies that are no content: nothing to add, a refusal, or talk about the task.
export const NOTHING =
  /^[\s"'“(*_]*(?:nothing(?: (?:to add|more|else|needed|fits|here))?|none|no (?:suggestions?|ideas?|changes?|elements?|addition)(?: (?:needed|here))?|n\/a|empty|\(?blank\)?)[\s"'”).!*_]*$/i;
export const REFUSAL =
  /^\s*(?:i['’]?m (?:sorry|unable|not able)|i (?:can['’]?t|cannot|won['’]?t)|sorry[,. ]|as an? (?:ai|language model|assistant))/i;
export const META =
  /^\s*(?:here(?: is|['’]s| are)\b.*:\s*$|sure[,!. ]|certainly[,!. ]|of course[,!. ]|(?:the|this) (?:suggestion|continuation|user|cursor|document so far)\b|⟨CURSOR⟩|⟦current block⟧)/im;
/** Of a slide's box. */
export const NOTHING_AFTER =
  /^[\s(*_]*(?:leave (?:it |this )?(?:empty|blank)|(?:stays|remains) (?:empty|blank)|no text(?: here)?|nothing(?: here)?|empty)[\s).!*_]*$/i;
