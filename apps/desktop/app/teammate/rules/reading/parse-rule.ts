// Reads a sentence as standing rules. It runs at every send, so it looks at the first 500 characters only.
import { fold } from '#shared/text/fold.ts';
import { clauseDrafts } from './clause/clause-draft.ts';
import { clauses } from './clauses.ts';
import { hasRuleCue } from './cues.ts';
import { findNamed } from './names.ts';
import type { RuleContext, RuleDraft, RuleReading, RuleWho } from './rule-draft.ts';
import { languageOf } from './words/languages.ts';

const READ_MAX = 500;
const SHORTEST = 4;
/** Nobody says more rules at once. */
const STATEMENTS_MAX = 12;
/** The readers put these in place of what they have read. */
const SIGNS = /[|=@#^]/g;
/** Takes nothing from what was said before it. */
const NOTHING_ELSE = /(?:,? (?:and|but)|,) (?:nothing|nobody|no one) else(?![a-z])/g;
/** Folded, it would be the word for an elder brother. */
const PICTURES = /ảnh/gi;
const NO_RULE: RuleReading = { isRule: false, drafts: [] };

export function parseRule(text: string | null | undefined, context: RuleContext = {}): RuleReading {
  const typed = (text ?? '').normalize('NFC').replace(/[’ʼ]/g, "'").replace(SIGNS, ' ');
  const folded = fold(typed.slice(0, READ_MAX).replace(PICTURES, 'pic')).trim().replace(NOTHING_ELSE, '');
  if (folded.length < SHORTEST || !hasRuleCue(folded)) return NO_RULE;
  const { dismisses, wonders, nowAsk, nounStart, fileFrame } = languageOf(folded);
  if (dismisses.test(folded) || wonders.test(folded)) return NO_RULE;

  const { people = [], firms = [] } = context;
  const near = { ...context, people: findNamed(people, folded), firms: findNamed(firms, folded) };
  const drafts: RuleDraft[] = [];
  let who: RuleWho | null = null;
  const statements = clauses(folded);
  if (statements.length > STATEMENTS_MAX) return NO_RULE;
  for (const clause of statements) {
    const read = clauseDrafts(clause, typed, near, who);
    drafts.push(...read);
    who = read[0]?.who ?? who;
  }
  const asksNow = nowAsk.test(folded);
  if (drafts.length === 0 || (asksNow && drafts.every(({ unsure }) => unsure === 'what'))) return NO_RULE;
  const isDoubtful = asksNow || folded.endsWith('?') || nounStart.test(folded) || fileFrame.test(folded);
  return {
    isRule: true,
    drafts: isDoubtful ? drafts.map((draft) => ({ ...draft, unsure: 'now-or-rule' })) : drafts,
  };
}
